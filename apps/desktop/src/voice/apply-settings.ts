import { coerceNativeAudioBackendForPlatform } from '@brondal/shared/audio/backends.ts'
import type {
  AudioDeviceChoice,
  AudioDeviceList,
  PersistedAudioPreferences,
} from '@brondal/shared/audio/records.ts'
import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import type { Voice } from './contract.ts'
import type { DeviceChoices, DeviceControls } from './controller/restarts.ts'
import { listedDevices } from './devices/listed-devices.ts'
import { oneAtATime } from './devices/one-at-a-time.ts'
import { applyPulseDefaultForDeviceSelection } from './devices/pulse-default.ts'
import { normalizeDeviceSelection, reconcileDevicePreferenceAfterOpen } from './devices/selection.ts'

const DIRECTIONS = ['input', 'output'] as const
type Direction = (typeof DIRECTIONS)[number]

type AudioSettings = Pick<PersistedAudioPreferences, 'inputDeviceId' | 'outputDeviceId'> &
  Partial<DeviceChoices>

/** People change their devices while they go on talking. */
export function createAppliedSettings({
  connection,
  broadcast,
  choices,
  controller,
  service,
}: Voice & { controller: DeviceControls }) {
  const inTurn = oneAtATime()

  function selected(direction: Direction, id: string, name = ''): Partial<DeviceChoices> {
    // Without a name, the last one still helps to find the device.
    const known = name.trim() || choices[`${direction}DeviceName`]
    const selection = normalizeDeviceSelection({ id, name: known })
    return { [`${direction}DeviceId`]: selection.id, [`${direction}DeviceName`]: selection.name }
  }
  function selectedBackends({
    captureBackend = choices.captureBackend,
    playbackBackend = choices.playbackBackend,
  }: Partial<DeviceChoices>) {
    return {
      captureBackend: coerceNativeAudioBackendForPlatform(captureBackend, process.platform),
      playbackBackend: coerceNativeAudioBackendForPlatform(playbackBackend, process.platform),
    }
  }

  /** ALSA reaches some devices only when the desktop leads there. */
  async function leadDesktopTo(next: DeviceChoices): Promise<void> {
    const { inputDeviceId, inputDeviceName, outputDeviceId, outputDeviceName } = next
    const { inputs, outputs } = controller.listDevices()
    await applyPulseDefaultForDeviceSelection('source', { id: inputDeviceId, name: inputDeviceName }, inputs)
    await applyPulseDefaultForDeviceSelection('sink', { id: outputDeviceId, name: outputDeviceName }, outputs)
  }

  function adoptOpenedDevices(): void {
    const opened = controller.openedDevices()
    for (const direction of DIRECTIONS) {
      const [idKey, nameKey] = [`${direction}DeviceId`, `${direction}DeviceName`] as const
      const device = opened[direction]
      if (!device) continue
      const preferred = { id: choices[idKey], name: choices[nameKey] }
      const { id, name, keptExplicit } = reconcileDevicePreferenceAfterOpen(preferred, device)
      choices[idKey] = id
      choices[nameKey] = name
      if (keptExplicit)
        console.warn(
          `[voice] keeping preferred ${direction} "${name || id}" (native opened ${device.id}) — will not persist fallback`,
        )
    }
  }

  const openChosenDevices = () => controller.softSwitchDevices(choices)
  // Other backends than those in use have been waiting for that.
  connection.onSessionConnected(() => void openChosenDevices().catch(logFailure))
  controller.onDevicesChanged(() => broadcast('voice.devicesChanged', undefined))

  function tellChanges(): void {
    service.persistDevicePreferences()
    service.broadcastState()
  }

  async function applyAudioSettings(settings: AudioSettings): Promise<{ restarted: boolean }> {
    const changes = {
      ...selected('input', settings.inputDeviceId, settings.inputDeviceName),
      ...selected('output', settings.outputDeviceId, settings.outputDeviceName),
      ...selectedBackends(settings),
    }
    const next = { ...choices, ...changes }
    // Where pages play voices, the choice waits for another time.
    await service.ensureSharedNativeVoice({ force: false })
    console.info('[voice] applying audio devices (online soft-switch when possible)')
    await leadDesktopTo(next)
    await controller.restartAudio(next)
    Object.assign(choices, changes)
    adoptOpenedDevices()
    tellChanges()
    return { restarted: controller.isAudible() }
  }

  async function setDevice(direction: Direction, choice: AudioDeviceChoice): Promise<void> {
    const { id, name } = typeof choice === 'string' ? { id: choice, name: '' } : choice
    Object.assign(choices, selected(direction, id, name))
    // The choice stays: perhaps another program only has to let go of the device.
    await leadDesktopTo(choices)
    await controller.softSwitchDevices(choices).catch(logFailure)
    tellChanges()
  }

  return {
    openChosenDevices,
    applyAudioSettings: (settings: AudioSettings) => inTurn(() => applyAudioSettings(settings)),
    setInputDevice: (choice: AudioDeviceChoice) => inTurn(() => setDevice('input', choice)),
    setOutputDevice: (choice: AudioDeviceChoice) => inTurn(() => setDevice('output', choice)),

    /** Their devices are listed from now on. They are used when people apply that, or choose one of them. */
    async setAudioBackends(backends: Partial<DeviceChoices>): Promise<void> {
      Object.assign(choices, selectedBackends(backends))
      const { captureBackend, playbackBackend } = choices
      console.info(
        `[voice] audio backends updated (capture=${captureBackend}, playback=${playbackBackend}; active on next connect)`,
      )
      service.persistDevicePreferences()
      await controller.preferAudioBackends(choices)
    },

    /** Empty until the engine runs. */
    getDevices(): AudioDeviceList {
      const { inputs, outputs } = controller.listDevices()
      return {
        inputs: listedDevices(inputs).map((device) => ({ ...device, inputDefault: device.isDefault })),
        outputs: listedDevices(outputs).map((device) => ({ ...device, outputDefault: device.isDefault })),
      }
    },
  }
}

const logFailure = (error: unknown) => console.warn('[voice]', errorMessage(error))

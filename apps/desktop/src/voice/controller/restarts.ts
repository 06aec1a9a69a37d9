import { isDeepStrictEqual } from 'node:util'
import type { PersistedAudioPreferences } from '@brondal/shared/audio/records.ts'
import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import type { AudioDevice, AudioDevices } from '@brondal/voice-engine/device.ts'
import { DEFAULT_AUDIO_DEVICE_PREFERENCES } from '../audio-preferences.ts'
import type { ControllerCore } from '../contract.ts'
import { createDevice, type DeviceChoice } from './devices.ts'
import { createDeviceTurns } from './turns.ts'

/** For what gets lost without a word. */
const DEVICE_HEALTH_MS = process.platform === 'linux' ? 4000 : 1500

const NO_DEVICES = JSON.stringify({ inputs: [], outputs: [] } satisfies AudioDevices)

export type DeviceChoices = Pick<
  PersistedAudioPreferences,
  | 'inputDeviceId'
  | 'inputDeviceName'
  | 'outputDeviceId'
  | 'outputDeviceName'
  | 'captureBackend'
  | 'playbackBackend'
>

/** Which devices are open. Whom people hear and who hears them stays the same through every change. */
export type DeviceControls = {
  listDevices(): AudioDevices
  onDevicesChanged(hear: () => void): void
  /** It runs, and gives nothing but zeros. */
  onMicrophoneSilent(hear: () => void): void
  openedDevices(): { input?: AudioDevice; output?: AudioDevice }
  /** Likewise, also while people look through the devices of other backends. */
  devicesInUse(): { input?: AudioDevice; output?: AudioDevice }
  /** Lists the devices of these backends. What is open goes on until the next switch. */
  preferAudioBackends(choices: DeviceChoices): Promise<void>
  /**
   * Opens what is chosen from now on, or what comes closest, where that is not open already. Fails when a device does not
   * open: the last one goes on then, and the choice stays. Before the engine runs, the choice only waits for it.
   */
  softSwitchDevices(choices: DeviceChoices): Promise<void>
  /** Likewise, but a failure leaves everything as it was. */
  restartAudio(choices: DeviceChoices): Promise<void>
  /** Opens what was chosen, and follows it from then on: devices are unplugged, and come back. */
  followDevices(): void
  leaveDevices(): void
}

export function createRestarts({ engine }: ControllerCore): DeviceControls {
  const turns = createDeviceTurns(follow)
  let input = createDevice(engine, 'input')
  let output = createDevice(engine, 'output')
  let chosen: DeviceChoices = DEFAULT_AUDIO_DEVICE_PREFERENCES
  /** People look through the devices of another backend than that which is in use. */
  let isBrowsing = false
  let health: NodeJS.Timeout | undefined
  let lastDevices = ''
  /** What was told of already, until it is mended. */
  let lastTrouble: string | undefined

  async function openDevices(signal?: AbortSignal): Promise<void> {
    isBrowsing = false
    const hearing = output.open(outputOf(chosen), signal)
    // Whoever hears nobody can still be heard.
    await hearing.catch(() => {})
    signal?.throwIfAborted()
    await input.open(inputOf(chosen), signal)
    await hearing
  }

  /** A microphone that does not open keeps nobody from choosing other speakers. */
  async function choose(next: DeviceChoices): Promise<void> {
    const last = chosen
    chosen = next
    if (!engine.initialized()) return
    const isNewInput = !isDeepStrictEqual(inputOf(last), inputOf(next))
    const isNewOutput = !isDeepStrictEqual(outputOf(last), outputOf(next))
    if (isNewInput === isNewOutput) return openDevices()
    isBrowsing = false
    await (isNewInput ? input.open(inputOf(next)) : output.open(outputOf(next)))
  }

  function devicesAsText(): string {
    const { inputs, outputs } = engine.available_devices()
    return JSON.stringify({ inputs, outputs } satisfies AudioDevices)
  }

  /** What there is to do, in words for the log. */
  function whatHasChanged(): string | undefined {
    const devices = devicesAsText()
    const isSame = devices === lastDevices
    lastDevices = devices
    if (devices === NO_DEVICES)
      return isSame ? undefined : 'all audio devices gone — releasing capture cleanly'
    if (input.isStalled()) return 'capture stopped while send enabled — restarting mic stream'
    if (output.isStalled()) return 'playback stopped — soft-rebind capture+playback'
    if (input.isMissing(isBrowsing)) return 'capture device missing — soft-rebind capture+playback'
    if (output.isMissing(isBrowsing)) return 'playback device missing — soft-rebind capture+playback'
    return isSame || isBrowsing ? undefined : 'device topology changed — soft-rebind capture+playback'
  }

  async function follow(signal: AbortSignal): Promise<void> {
    if (!health || !engine.initialized()) return
    const change = whatHasChanged()
    if (!change) return
    signal.addEventListener('abort', () => {
      // The next check has all of it before it.
      lastDevices = ''
    })
    const isNew = change !== lastTrouble
    lastTrouble = change
    if (isNew) console.warn(`[native-voice] ${change}`)
    try {
      await openDevices(signal)
      lastTrouble = undefined
    } catch (error) {
      if (isNew && !signal.aborted)
        console.warn('[native-voice] device hotplug recovery failed:', errorMessage(error))
    }
  }

  engine.on('devices_changed', turns.checkSoon)
  engine.on('streams_changed', turns.checkSoon)

  return {
    listDevices: engine.available_devices,
    onDevicesChanged: (hear) => void engine.on('devices_changed', () => hear()),
    onMicrophoneSilent: (hear) => void engine.on('microphone_silent', hear),
    openedDevices: () => ({ input: input.opened(), output: output.opened() }),
    devicesInUse: () => ({ input: input.inUse(), output: output.inUse() }),

    preferAudioBackends: ({ captureBackend, playbackBackend }) =>
      turns.choose(async () => {
        if (!engine.initialized()) return
        await input.useBackend(captureBackend)
        await output.useBackend(playbackBackend)
        isBrowsing = input.isMissing() || output.isMissing()
      }),
    softSwitchDevices(choices) {
      // People may choose again while this one waits.
      const next = { ...choices }
      return turns.choose(() => choose(next))
    },
    restartAudio(choices) {
      const next = { ...choices }
      return turns.choose(async () => {
        const last = chosen
        try {
          await choose(next)
        } catch (error) {
          await choose(last).catch(() => {})
          throw error
        }
      })
    },

    followDevices() {
      // A new engine knows nothing of the last one's backends.
      input = createDevice(engine, 'input')
      output = createDevice(engine, 'output')
      lastDevices = devicesAsText()
      clearInterval(health)
      health = setInterval(turns.checkSoon, DEVICE_HEALTH_MS).unref()
      turns.choose(() => openDevices()).catch((error) => console.warn('[native-voice]', errorMessage(error)))
    },
    leaveDevices() {
      clearInterval(health)
      health = undefined
    },
  }
}

const inputOf = ({ inputDeviceId, inputDeviceName, captureBackend }: DeviceChoices): DeviceChoice => ({
  id: inputDeviceId,
  name: inputDeviceName,
  backend: captureBackend,
})
const outputOf = ({ outputDeviceId, outputDeviceName, playbackBackend }: DeviceChoices): DeviceChoice => ({
  id: outputDeviceId,
  name: outputDeviceName,
  backend: playbackBackend,
})

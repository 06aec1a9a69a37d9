import { isDeepStrictEqual } from 'node:util'
import type { PersistedAudioPreferences } from '@brondal/shared/audio/records.ts'
import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import type { AudioDevice, AudioDevices } from '@brondal/voice-engine/device.ts'
import { keptBeside } from '../../application/kept.ts'
import { DEFAULT_AUDIO_DEVICE_PREFERENCES } from '../audio-preferences.ts'
import type { VoiceController } from './controller.ts'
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

type OpenDevices = { input?: AudioDevice; output?: AudioDevice }

/** Which devices are open. Whom people hear and who hears them stays the same through every change. */
const devicesOf = keptBeside((controller: VoiceController) => ({
  engine: controller.engine,
  turns: createDeviceTurns((signal) => follow(controller, signal)),
  input: createDevice(controller.engine, 'input'),
  output: createDevice(controller.engine, 'output'),
  chosen: DEFAULT_AUDIO_DEVICE_PREFERENCES as DeviceChoices,
  /** People look through the devices of another backend than that which is in use. */
  isBrowsing: false,
  health: undefined as NodeJS.Timeout | undefined,
  lastDevices: '',
  /** What was told of already, until it is mended. */
  lastTrouble: undefined as string | undefined,
}))
type Devices = ReturnType<typeof devicesOf>

/** Those that are listed. */
export function openedDevices(controller: VoiceController): OpenDevices {
  const { input, output } = devicesOf(controller)
  return { input: input.opened(), output: output.opened() }
}

/** Also while people look through the devices of other backends. */
export function devicesInUse(controller: VoiceController): OpenDevices {
  const { input, output } = devicesOf(controller)
  return { input: input.inUse(), output: output.inUse() }
}

/** Lists the devices of these backends. What is open goes on until the next switch. */
export function preferAudioBackends(controller: VoiceController, choices: DeviceChoices): Promise<void> {
  const devices = devicesOf(controller)
  const { captureBackend, playbackBackend } = choices
  return devices.turns.choose(async () => {
    if (!devices.engine.initialized()) return
    await devices.input.useBackend(captureBackend)
    await devices.output.useBackend(playbackBackend)
    devices.isBrowsing = devices.input.isMissing() || devices.output.isMissing()
  })
}

/**
 * Opens what is chosen from now on, or what comes closest, where that is not open already. Fails when a device does not
 * open: the last one goes on then, and the choice stays. Before the engine runs, the choice only waits for it.
 */
export function softSwitchDevices(controller: VoiceController, choices: DeviceChoices): Promise<void> {
  const devices = devicesOf(controller)
  // People may choose again while this one waits.
  const next = { ...choices }
  return devices.turns.choose(() => choose(devices, next))
}

/** Likewise, but a failure leaves everything as it was. */
export function restartAudio(controller: VoiceController, choices: DeviceChoices): Promise<void> {
  const devices = devicesOf(controller)
  const next = { ...choices }
  return devices.turns.choose(async () => {
    const last = devices.chosen
    try {
      await choose(devices, next)
    } catch (error) {
      await choose(devices, last).catch(() => {})
      throw error
    }
  })
}

/** Opens what was chosen, and follows it from then on: devices are unplugged, and come back. */
export function followDevices(controller: VoiceController): void {
  const devices = devicesOf(controller)
  // A new engine knows nothing of the last one's backends.
  devices.input = createDevice(devices.engine, 'input')
  devices.output = createDevice(devices.engine, 'output')
  devices.lastDevices = devicesAsText(devices)
  clearInterval(devices.health)
  devices.health = setInterval(devices.turns.checkSoon, DEVICE_HEALTH_MS).unref()
  devices.turns
    .choose(() => openDevices(devices))
    .catch((error) => console.warn('[native-voice]', errorMessage(error)))
}

export function leaveDevices(controller: VoiceController): void {
  const devices = devicesOf(controller)
  clearInterval(devices.health)
  devices.health = undefined
}

export const checkDevicesSoon = (controller: VoiceController) => devicesOf(controller).turns.checkSoon()

async function openDevices(devices: Devices, signal?: AbortSignal): Promise<void> {
  devices.isBrowsing = false
  const hearing = devices.output.open(outputOf(devices.chosen), signal)
  // Whoever hears nobody can still be heard.
  await hearing.catch(() => {})
  signal?.throwIfAborted()
  await devices.input.open(inputOf(devices.chosen), signal)
  await hearing
}

/** A microphone that does not open keeps nobody from choosing other speakers. */
async function choose(devices: Devices, next: DeviceChoices): Promise<void> {
  const { engine, input, output, chosen: last } = devices
  devices.chosen = next
  if (!engine.initialized()) return
  const isNewInput = !isDeepStrictEqual(inputOf(last), inputOf(next))
  const isNewOutput = !isDeepStrictEqual(outputOf(last), outputOf(next))
  if (isNewInput === isNewOutput) return openDevices(devices)
  devices.isBrowsing = false
  await (isNewInput ? input.open(inputOf(next)) : output.open(outputOf(next)))
}

function devicesAsText({ engine }: Devices): string {
  const { inputs, outputs } = engine.available_devices()
  return JSON.stringify({ inputs, outputs } satisfies AudioDevices)
}

/** What there is to do, in words for the log. */
function whatHasChanged(devices: Devices): string | undefined {
  const { input, output, isBrowsing } = devices
  const listed = devicesAsText(devices)
  const isSame = listed === devices.lastDevices
  devices.lastDevices = listed
  if (listed === NO_DEVICES) return isSame ? undefined : 'all audio devices gone — releasing capture cleanly'
  if (input.isStalled()) return 'capture stopped while send enabled — restarting mic stream'
  if (output.isStalled()) return 'playback stopped — soft-rebind capture+playback'
  if (input.isMissing(isBrowsing)) return 'capture device missing — soft-rebind capture+playback'
  if (output.isMissing(isBrowsing)) return 'playback device missing — soft-rebind capture+playback'
  return isSame || isBrowsing ? undefined : 'device topology changed — soft-rebind capture+playback'
}

async function follow(controller: VoiceController, signal: AbortSignal): Promise<void> {
  const devices = devicesOf(controller)
  if (!devices.health || !devices.engine.initialized()) return
  const change = whatHasChanged(devices)
  if (!change) return
  signal.addEventListener('abort', () => {
    // The next check has all of it before it.
    devices.lastDevices = ''
  })
  const isNew = change !== devices.lastTrouble
  devices.lastTrouble = change
  if (isNew) console.warn(`[native-voice] ${change}`)
  try {
    await openDevices(devices, signal)
    devices.lastTrouble = undefined
  } catch (error) {
    if (isNew && !signal.aborted)
      console.warn('[native-voice] device hotplug recovery failed:', errorMessage(error))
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

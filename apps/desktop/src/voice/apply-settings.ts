/*
 * Changes the devices and backends of a voice that may be in use. Applying a set of settings opens
 * the devices first and records them afterwards, while choosing one device records it first and
 * then tries to open it. Both wait in the same queue and end by storing and broadcasting the
 * result. Choosing backends goes around the queue, since it prepares a choice rather than making
 * one. `voice.choices` is shared and changed in place throughout.
 */
import { coerceNativeAudioBackendForPlatform } from '@brondal/shared/audio/backends.ts'
import type {
  AudioDeviceChoice,
  AudioDeviceList,
  PersistedAudioPreferences,
} from '@brondal/shared/audio/records.ts'
import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import { keptBeside } from '../application/kept.ts'
import { isAudible } from './controller/lifecycle.ts'
import {
  type DeviceChoices,
  openedDevices,
  preferAudioBackends,
  restartAudio,
  softSwitchDevices,
} from './controller/restarts.ts'
import { listedDevices } from './devices/listed-devices.ts'
import { oneAtATime } from './devices/one-at-a-time.ts'
import { applyPulseDefaultForDeviceSelection } from './devices/pulse-default.ts'
import { normalizeDeviceSelection, reconcileDevicePreferenceAfterOpen } from './devices/selection.ts'
import { persistDevicePreferences } from './preferences.ts'
import { ensureSharedNativeVoice } from './shared-voice.ts'
import { broadcastState } from './state.ts'
import type { Voice } from './voice.ts'

// People change their devices while they go on talking.

const DIRECTIONS = ['input', 'output'] as const
type Direction = (typeof DIRECTIONS)[number]

/**
 * Both ids are required. A name or backend that is left out is filled in from the current choices.
 */
type AudioSettings = Pick<PersistedAudioPreferences, 'inputDeviceId' | 'outputDeviceId'> &
  Partial<DeviceChoices>

/**
 * One queue for each voice, kept beside it. Work that changes devices has to go through it, or two
 * changes could mix their steps across the awaits.
 */
const inTurnOf = keptBeside((_: Voice) => oneAtATime())

/** Opens what people chose, or what comes closest. Does nothing where that is open and its blocks come. */
export const openChosenDevices = ({ controller, choices }: Voice) => softSwitchDevices(controller, choices)

export const applyAudioSettings = (voice: Voice, settings: AudioSettings) =>
  inTurnOf(voice)(async () => {
    const { controller, choices } = voice
    // Worked out inside the turn, so that it builds on what the turn before left in `choices`.
    const changes = {
      ...selected(voice, 'input', settings.inputDeviceId, settings.inputDeviceName),
      ...selected(voice, 'output', settings.outputDeviceId, settings.outputDeviceName),
      ...selectedBackends(voice, settings),
    }
    // A copy to try out. Until `restartAudio` has succeeded `choices` stays as it was, so an error
    // on the way leaves the old selection in force.
    const next = { ...choices, ...changes }
    // Where pages play voices, the choice waits for another time.
    await ensureSharedNativeVoice(voice, { force: false })
    console.info('[voice] applying audio devices (online soft-switch when possible)')
    await leadDesktopTo(voice, next)
    await restartAudio(controller, next)
    // Takes over the changes alone, not all of `next`: that copy was made before the awaits, and
    // would undo a volume changed in the meantime.
    Object.assign(choices, changes)
    // Has to follow the assignment, since it compares the opened devices with the new choices.
    adoptOpenedDevices(voice)
    tellChanges(voice)
    // Tells whether sound can be heard now. Without any speakers the settings are kept and this is
    // false.
    return { restarted: isAudible(controller) }
  })

export const setInputDevice = (voice: Voice, choice: AudioDeviceChoice) => setDevice(voice, 'input', choice)
export const setOutputDevice = (voice: Voice, choice: AudioDeviceChoice) => setDevice(voice, 'output', choice)

const setDevice = (voice: Voice, direction: Direction, choice: AudioDeviceChoice) =>
  inTurnOf(voice)(async () => {
    // A bare id comes without a name; `selected` then falls back on the name chosen last.
    const { id, name } = typeof choice === 'string' ? { id: choice, name: '' } : choice
    Object.assign(voice.choices, selected(voice, direction, id, name))
    // The choice stays: perhaps another program only has to let go of the device.
    await leadDesktopTo(voice, voice.choices)
    // The error is logged and goes no further, so the choice is still stored and broadcast and the
    // caller sees no rejection.
    await openChosenDevices(voice).catch(logFailure)
    tellChanges(voice)
  })

/** Their devices are listed from now on. They are used when people apply that, or choose one of them. */
export async function setAudioBackends(voice: Voice, backends: Partial<DeviceChoices>): Promise<void> {
  const { controller, choices } = voice
  // Changed at once, without opening anything. A backend that is not mentioned keeps its value,
  // though it too is fitted to the platform.
  Object.assign(choices, selectedBackends(voice, backends))
  const { captureBackend, playbackBackend } = choices
  console.info(
    `[voice] audio backends updated (capture=${captureBackend}, playback=${playbackBackend}; active on next connect)`,
  )
  persistDevicePreferences(voice)
  await preferAudioBackends(controller, choices)
}

/** Empty until the engine runs. */
export function getDevices({ controller }: Voice): AudioDeviceList {
  const { inputs, outputs } = controller.engine.available_devices()
  return {
    inputs: listedDevices(inputs).map((device) => ({ ...device, inputDefault: device.isDefault })),
    outputs: listedDevices(outputs).map((device) => ({ ...device, outputDefault: device.isDefault })),
  }
}

/**
 * Returns just the two fields of one direction. The results for input and output can therefore be
 * spread over the choices without touching each other.
 */
function selected({ choices }: Voice, direction: Direction, id: string, name = ''): Partial<DeviceChoices> {
  // Without a name, the last one still helps to find the device.
  const known = name.trim() || choices[`${direction}DeviceName`]
  const selection = normalizeDeviceSelection({ id, name: known })
  // For `input` the keys are `inputDeviceId` and `inputDeviceName`. The id may differ from the one
  // passed in, since the selection is normalized first.
  return { [`${direction}DeviceId`]: selection.id, [`${direction}DeviceName`]: selection.name }
}

/**
 * Both backends are in the result even if one was asked for: `{ playbackBackend: 'alsa' }` brings
 * the current capture backend along.
 */
function selectedBackends({ choices }: Voice, backends: Partial<DeviceChoices>) {
  const { captureBackend = choices.captureBackend, playbackBackend = choices.playbackBackend } = backends
  return {
    captureBackend: coerceNativeAudioBackendForPlatform(captureBackend, process.platform),
    playbackBackend: coerceNativeAudioBackendForPlatform(playbackBackend, process.platform),
  }
}

/** ALSA reaches some devices only when the desktop leads there. */
async function leadDesktopTo({ controller }: Voice, next: DeviceChoices): Promise<void> {
  const { inputDeviceId, inputDeviceName, outputDeviceId, outputDeviceName } = next
  const { inputs, outputs } = controller.engine.available_devices()
  // The source is dealt with before the sink, one after the other, and both from the same reading
  // of the device list.
  await applyPulseDefaultForDeviceSelection('source', { id: inputDeviceId, name: inputDeviceName }, inputs)
  await applyPulseDefaultForDeviceSelection('sink', { id: outputDeviceId, name: outputDeviceName }, outputs)
}

function adoptOpenedDevices({ controller, choices }: Voice): void {
  const opened = openedDevices(controller)
  for (const direction of DIRECTIONS) {
    const [idKey, nameKey] = [`${direction}DeviceId`, `${direction}DeviceName`] as const
    const device = opened[direction]
    // Where nothing is open, such as with the headset unplugged, the choice remains and can be
    // used when the device returns.
    if (!device) continue
    const preferred = { id: choices[idKey], name: choices[nameKey] }
    // The engine may have opened something else than was wanted. With `headset` chosen and `ears`
    // opened, `keptExplicit` means that the headset stays the stored choice, so that a fallback
    // does not replace what people picked.
    const { id, name, keptExplicit } = reconcileDevicePreferenceAfterOpen(preferred, device)
    choices[idKey] = id
    choices[nameKey] = name
    if (keptExplicit)
      console.warn(
        `[voice] keeping preferred ${direction} "${name || id}" (native opened ${device.id}) — will not persist fallback`,
      )
  }
}

/**
 * Common end of every change of devices here. It must run after `choices` has its final values,
 * because it stores and announces what stands there.
 */
function tellChanges(voice: Voice): void {
  persistDevicePreferences(voice)
  broadcastState(voice)
}

export const logFailure = (error: unknown) => console.warn('[voice]', errorMessage(error))

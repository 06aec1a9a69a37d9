/*
 * Holds the audio preferences in memory and in a JSON file. When the service opens, stored values
 * are read field by field over the defaults, and written back if this system had to translate
 * them. Later changes count in memory at once and are saved in the background. The reading itself
 * is a plain function without state, so values from elsewhere can be read by the same rules
 * against the last ones.
 */
import { join } from 'node:path'
import {
  coerceNativeAudioBackendForPlatform,
  defaultNativeAudioBackend,
} from '@brondal/shared/audio/backends.ts'
import { isSystemDefaultDeviceId } from '@brondal/shared/audio/devices.ts'
import { normalizeActivationThreshold } from '@brondal/shared/audio/level-scale.ts'
import { type PercentSetting, readPercent } from '@brondal/shared/audio/percent.ts'
import { type PersistedAudioPreferences, VoiceOptionsSchema } from '@brondal/shared/audio/records.ts'
import { toVoiceActivationMode } from '@brondal/shared/audio/voice-activation.ts'
import { DEFAULT_VOICE_OPTIONS } from '@brondal/shared/audio/voice-options.ts'
import { readJsonFile } from '../settings/json-store.ts'
import { saveJson } from '../settings/save-json.ts'
import { normalizeDeviceSelection } from './devices/selection.ts'

/**
 * Determined once, when the module loads.
 */
const backend = defaultNativeAudioBackend(process.platform)

/** What applies until people choose their devices and how their voice is treated. */
export const DEFAULT_AUDIO_DEVICE_PREFERENCES: PersistedAudioPreferences = {
  inputDeviceId: 'default',
  outputDeviceId: 'default',
  inputDeviceName: '',
  outputDeviceName: '',
  captureBackend: backend,
  playbackBackend: backend,
  masterVolume: 70,
  microphoneVolume: 100,
  playbackBoost: 100,
  voiceActivation: false,
  pushToTalk: true,
  activationThreshold: 50,
  rnnoise: false,
  noiseSuppressionStrength: 0,
  autoGain: false,
  voiceActivationMode: 'volume-gate',
  echoCancellation: false,
  ...DEFAULT_VOICE_OPTIONS,
}

/** What was stored or sent. It may be of another system, an older version, or written by hand. */
type ForeignAudioPreferences = Partial<Record<keyof PersistedAudioPreferences, unknown>>

/**
 * Applies where a file has the `rnnoise` switch but no strength: on is read as 70, off as 0.
 */
const STRENGTH_OF_OLDER_SWITCH = 70

/**
 * Values given to `patch` are taken as they are. The reading that repairs a file does not run on
 * them, so callers have to bring valid ones.
 */
export class AudioDevicePreferencesService {
  readonly #path: string
  /**
   * Begins as the shared defaults object. It must be replaced and not changed in place, or the
   * defaults would change for everyone; `get` hands out copies for the same reason.
   */
  #current = DEFAULT_AUDIO_DEVICE_PREFERENCES
  #isStored: boolean

  constructor(settingsFolder: string) {
    this.#path = join(settingsFolder, 'audio-device-prefs.json')
    const file = readJsonFile(this.#path)
    this.#isStored = file.ok
    // Without a readable file the defaults stay, and nothing is written until the first patch.
    if (!file.ok) return
    // `Object(null)` is an empty object, so a file that holds `null` reads like one without any
    // values.
    const stored: ForeignAudioPreferences = Object(file.data)
    // The stored values come first so that keys unknown to this version survive the next save,
    // while those that are known are overwritten by their checked form.
    this.#current = { ...stored, ...readAudioPreferences(stored, this.#current) }
    // An empty patch changes nothing but saves the translated values, so the same migration is not
    // reported at the next start.
    if (logMigration(stored, this.#current)) this.patch({})
  }

  get(): PersistedAudioPreferences {
    return { ...this.#current }
  }

  /** False as long as there are only the built-in defaults. */
  hasStoredPreferences(): boolean {
    return this.#isStored
  }

  patch(changes: Partial<PersistedAudioPreferences>): PersistedAudioPreferences {
    this.#current = { ...this.#current, ...changes }
    saveJson(this.#path, this.#current).then(
      () => {
        // Set after the write has succeeded. Straight after the first patch `hasStoredPreferences`
        // therefore still says false.
        this.#isStored = true
      },
      // What cannot be written holds for this run.
      () => {},
    )
    return this.get()
  }
}

/** What cannot be read stays as it was last. */
export function readAudioPreferences(
  values: ForeignAudioPreferences,
  last: PersistedAudioPreferences,
): PersistedAudioPreferences {
  // Devices do not fall back on `last`: where no id was stored, the system default is used.
  const input = readSelection(values.inputDeviceId, values.inputDeviceName)
  const output = readSelection(values.outputDeviceId, values.outputDeviceName)
  // The fallback is fitted to the platform as well. On Linux, `pipewire` becomes `auto`.
  const readBackend = (key: 'captureBackend' | 'playbackBackend') =>
    coerceNativeAudioBackendForPlatform(values[key] ?? last[key], process.platform)
  // Real booleans alone are accepted. A text such as `yes` leaves the last value, rather than
  // counting as on.
  const isOn = (key: 'voiceActivation' | 'pushToTalk' | 'autoGain' | 'echoCancellation') =>
    typeof values[key] === 'boolean' ? values[key] : last[key]
  // Passing `undefined` as the fallback selects `last[key]`, which the noise suppression below
  // relies on.
  const percent = (key: PercentSetting, fallback = last[key]) => readPercent(key, values[key], fallback)
  // A stored strength goes before the old switch: `rnnoise: true` alone gives 70, but together
  // with a strength of 0 it gives 0. With neither, the last strength stays. The `rnnoise` in the
  // result is derived from this number, so the two cannot contradict each other.
  const noiseSuppressionStrength = percent(
    'noiseSuppressionStrength',
    typeof values.rnnoise === 'boolean' ? Number(values.rnnoise) * STRENGTH_OF_OLDER_SWITCH : undefined,
  )
  return {
    inputDeviceId: input.id,
    outputDeviceId: output.id,
    inputDeviceName: input.name,
    outputDeviceName: output.name,
    captureBackend: readBackend('captureBackend'),
    playbackBackend: readBackend('playbackBackend'),
    masterVolume: percent('masterVolume'),
    microphoneVolume: percent('microphoneVolume'),
    playbackBoost: percent('playbackBoost'),
    voiceActivation: isOn('voiceActivation'),
    pushToTalk: isOn('pushToTalk'),
    activationThreshold: normalizeActivationThreshold(
      // Nobody chooses 0: everything would be speech.
      values.activationThreshold || last.activationThreshold,
      last.activationThreshold,
    ),
    rnnoise: noiseSuppressionStrength > 0,
    noiseSuppressionStrength,
    autoGain: isOn('autoGain'),
    voiceActivationMode: toVoiceActivationMode(values.voiceActivationMode ?? last.voiceActivationMode),
    echoCancellation: isOn('echoCancellation'),
    ...VoiceOptionsSchema.parse({ ...last, ...values }),
  }
}

/**
 * Missing values become empty texts and others are turned into text, so the normalizing gets
 * strings whatever the file held.
 */
const readSelection = (id: unknown, name: unknown) =>
  normalizeDeviceSelection({ id: String(id ?? ''), name: String(name ?? '') })

/** Says what this system knows by another name, and whether there was any. */
function logMigration(stored: ForeignAudioPreferences, used: PersistedAudioPreferences): boolean {
  let hasMigrated = false
  for (const direction of ['input', 'output'] as const) {
    const key = `${direction}DeviceId` as const
    const id = String(stored[key] ?? '')
    // Reports an id that was stored but ended as `default`, like `Headset_ALSA`. An id that was
    // kept, or that already meant the system default, is no migration.
    if (used[key] !== 'default' || isSystemDefaultDeviceId(id)) continue
    console.info(`[audio-prefs] legacy ${direction} device id ${id} → system default`)
    hasMigrated = true
  }
  // A backend missing from the file takes the value in use and so counts as unchanged; otherwise
  // every file without one would be rewritten.
  const { captureBackend = used.captureBackend, playbackBackend = used.playbackBackend } = stored
  // Even with the backends unchanged, a device id found above is reason enough to save.
  if (captureBackend === used.captureBackend && playbackBackend === used.playbackBackend) return hasMigrated
  console.info(
    `[audio-prefs] backend ${captureBackend}/${playbackBackend} → ${used.captureBackend}/${used.playbackBackend}`,
  )
  return true
}

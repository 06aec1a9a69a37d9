import { type AudioDeviceSelection, isSystemDefaultDeviceId } from '@brondal/shared/audio/devices.ts'
import type { PersistedAudioPreferences } from '@brondal/shared/audio/records.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { hostPlatform } from '../bridge/host-platform.ts'
import { removeSetting, writeSetting } from '../settings/settings.ts'
import { readStored } from '../storage/stored.ts'
import { refreshBrowserOutputSink } from './output-sink.ts'
import { AUDIO_SETTINGS } from './stored-audio.ts'

const WAITED_FOR_MS = 3000
const STRENGTH_OF_OLDER_SWITCH = 70

let start: Promise<void> | undefined

/** Brings together what the pages and the main process remember of sound. The main window does it once. */
export function startAudio(): Promise<void> {
  start ??= applyPersistedAudioSettings()
  return start
}

/**
 * What connects by itself waits for it: nobody is to be heard in another way than they chose. A sound system that hangs
 * keeps them out for 3 s at most.
 */
export async function audioStarted(): Promise<void> {
  const waited = Promise.withResolvers<void>()
  const timer = setTimeout(waited.resolve, WAITED_FOR_MS)
  await Promise.race([startAudio(), waited.promise])
  clearTimeout(timer)
}

/** Never fails. Whatever the main process refuses changes nothing in the pages. */
export async function applyPersistedAudioSettings(): Promise<void> {
  try {
    await brondalInvoke('voice.applyStartupPreferences', await loadMergedAudioPreferences())
    // The sound system may have taken its time. What people have changed meanwhile counts.
    const merged = await loadMergedAudioPreferences()
    syncAudioPreferencesToLocalStorage(merged)
    await refreshBrowserOutputSink(merged.outputDeviceId, merged.outputDeviceName)
  } catch (error) {
    console.warn('[startup] applying persisted audio settings failed', error)
  }
}

/** What people have chosen, whoever remembers it. */
async function loadMergedAudioPreferences(): Promise<PersistedAudioPreferences> {
  return mergePersistedAudioPreferences(await brondalInvoke('voice.getAudioPreferences').catch(() => null))
}

type Field = keyof PersistedAudioPreferences

const settingOf = (field: Field) => `brondal.settings.audio.${field}` as const
const FIELDS = Object.keys(AUDIO_SETTINGS).map((key) => key.split('.').at(-1) as Field)

/**
 * The pages' memory counts more, except for devices and noise suppression. `record` is what the main process remembers:
 * without a file, that is nothing but the defaults.
 */
export function mergePersistedAudioPreferences(
  record: (PersistedAudioPreferences & { storedOnDisk: boolean }) | null,
  platform = hostPlatform,
): PersistedAudioPreferences {
  const kept = record?.storedOnDisk ? record : null
  const remembered = Object.fromEntries(
    FIELDS.map((field) => {
      const { byDefault } = AUDIO_SETTINGS[settingOf(field)]
      return [field, readIfStored(field) ?? kept?.[field] ?? byDefault]
    }),
  ) as PersistedAudioPreferences

  const choose = platform === 'linux' ? linuxStartupDeviceSelection : startupDeviceSelection
  const input = choose(kept && inputOf(kept), inputOf(remembered))
  const output = choose(kept && outputOf(kept), outputOf(remembered))
  const noiseSuppressionStrength =
    kept?.noiseSuppressionStrength ??
    (remembered.noiseSuppressionStrength || (remembered.rnnoise ? STRENGTH_OF_OLDER_SWITCH : 0))
  return {
    ...remembered,
    ...{ inputDeviceId: input.id, inputDeviceName: input.name },
    ...{ outputDeviceId: output.id, outputDeviceName: output.name },
    ...{ noiseSuppressionStrength, rnnoise: noiseSuppressionStrength > 0 },
  }
}

/** From then on, the pages remember the same as the main process. */
function syncAudioPreferencesToLocalStorage(
  preferences: PersistedAudioPreferences,
  platform = hostPlatform,
): void {
  for (const field of FIELDS) {
    // Without a name, the last one still helps to find the device.
    if (preferences[field] !== '') writeSetting(settingOf(field), preferences[field] as never)
  }
  for (const direction of ['input', 'output'] as const) {
    if (platform === 'linux' && isSystemDefaultDeviceId(preferences[`${direction}DeviceId`]))
      removeSetting(`brondal.settings.audio.${direction}DeviceName`)
  }
}

/** undefined as long as no page has stored anything that makes sense. */
function readIfStored(field: Field) {
  const text = readStored(settingOf(field))
  return text === null ? undefined : AUDIO_SETTINGS[settingOf(field)].read(text)
}

const inputOf = ({ inputDeviceId, inputDeviceName }: PersistedAudioPreferences): AudioDeviceSelection => ({
  id: inputDeviceId,
  name: inputDeviceName,
})
const outputOf = ({ outputDeviceId, outputDeviceName }: PersistedAudioPreferences): AudioDeviceSelection => ({
  id: outputDeviceId,
  name: outputDeviceName,
})

/** The system's default is a choice there, too. */
const linuxStartupDeviceSelection = (kept: AudioDeviceSelection | null, remembered: AudioDeviceSelection) =>
  kept ?? remembered

/** Elsewhere "default" only says that nobody has chosen yet. */
function startupDeviceSelection(
  kept: AudioDeviceSelection | null,
  remembered: AudioDeviceSelection,
): AudioDeviceSelection {
  const isChosen = (id = '') => !['', 'default'].includes(id.trim())
  if (!kept || !isChosen(kept.id)) return remembered
  return { id: kept.id, name: kept.name || remembered.name }
}

import type { SoundEventKey } from '@brondal/shared/sound-packs/event-keys.ts'
import type { ImportedSoundPack, SoundFiles } from '@brondal/shared/sound-packs/records.ts'
import speech from '../../../../resources/soundpacks/speech/mapping.json'
import speechFemale from '../../../../resources/soundpacks/speech_female/mapping.json'
import speechMale from '../../../../resources/soundpacks/speech_male/mapping.json'

export type SoundPackEntry = {
  id: string
  name: string
  source: 'bundled' | 'imported'
  files: SoundFiles
  catalogId?: string
  imageUrl?: string
}

/** They come with the application. The first one stands in for a pack that is gone. */
const BUNDLED_PACKS: readonly SoundPackEntry[] = [
  bundled('speech', 'Speech', speech),
  bundled('speech_male', 'Speech (Male)', speechMale),
  bundled('speech_female', 'Speech (Female)', speechFemale),
]
const [DEFAULT_PACK] = BUNDLED_PACKS as [SoundPackEntry]

function bundled(id: string, name: string, mapping: { key: string; file: string }[]): SoundPackEntry {
  const files = Object.fromEntries(mapping.map(({ key, file }) => [key, file]))
  return { id, name, source: 'bundled', files }
}

/** All packs that people can choose from. */
export const allSoundPacks = (imported: readonly ImportedSoundPack[]): SoundPackEntry[] => [
  ...BUNDLED_PACKS,
  ...imported.map((pack) => ({ ...pack, name: pack.name || pack.id })),
]

/** Where a pack has no file of its own for something, this one says it as well. */
const SOUND_KEY_FALLBACKS: Partial<Record<SoundEventKey, SoundEventKey>> = {
  'file.download.finished': 'message.received',
  'file.upload.finished': 'message.sent',
  'whisper.received': 'message.received',
}
/** Nobody should miss these: the default pack lends them. */
const DEFAULT_PACK_FALLBACK_KEYS: SoundEventKey[] = ['message.received']

export type Sound = { packId: string; file: string }

/** The sound that a pack has for an event. */
export function findSound(
  packs: readonly SoundPackEntry[],
  chosenId: string,
  key: SoundEventKey,
): Sound | undefined {
  const { id, files } = resolvePack(packs, chosenId)
  const fallback = SOUND_KEY_FALLBACKS[key]
  const file = files[key] || (fallback && files[fallback])
  if (file) return { packId: id, file }
  const lent = DEFAULT_PACK_FALLBACK_KEYS.includes(key) && DEFAULT_PACK.files[key]
  return lent ? { packId: DEFAULT_PACK.id, file: lent } : undefined
}

/** The pack with this id, or whichever stands in for it. */
export function resolvePack(packs: readonly SoundPackEntry[], id: string): SoundPackEntry {
  const withoutPrefix = (id: string) => id.replace(/^imported-/, '')
  return (
    packs.find((pack) => pack.id === id) ??
    packs.find((pack) => withoutPrefix(pack.id) === withoutPrefix(id)) ??
    DEFAULT_PACK
  )
}

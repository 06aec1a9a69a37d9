import type { SoundFiles } from '@brondal/shared/sound-packs/records.ts'

/** What a folder says of the pack that it is. */
export type FoundPack = {
  name?: string
  author?: string
  version?: string
  /** How it came to be: from a settings.ini, from files alone, or as a pack of the application's own format. */
  format: 'ts3' | 'folder' | 'brd2'
  files: SoundFiles
  catalogId?: string
  imageFile?: string
}

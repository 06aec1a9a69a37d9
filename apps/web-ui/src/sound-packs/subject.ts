import type { ImportedSoundPack } from '@brondal/shared/sound-packs/records.ts'
import { brondalInvoke, isServed } from '../bridge/brondal.ts'
import { isMainWindow } from '../page/window-route.ts'
import { flag, text, wholeNumber } from '../settings/kinds.ts'
import type { GetClientState, SetClientState, Subject } from '../store/subject.ts'
import { hydrateActiveSoundPack } from './chosen-pack.ts'
import { createCues } from './cues.ts'
import { hearSound } from './play-sound.ts'

type SoundPackStore = {
  importedSoundPacks: readonly ImportedSoundPack[]
  /** Reads them anew. Keeps what is known when that fails. */
  refreshImportedSoundPacks(): Promise<void>
  hearSound: typeof hearSound
}

const SETTINGS = {
  'brondal.settings.audio.soundpack': { ...text('speech'), changeEvent: 'brondal-soundpack-changed' },
  /** When it was chosen, in milliseconds since 1970. */
  'brondal.settings.audio.soundpackSync': wholeNumber(0, { min: 0, max: Number.MAX_SAFE_INTEGER }),
  'brondal.settings.audio.soundpackVolume': wholeNumber(21, { min: 0, max: 100 }),
  'brondal.settings.sounds.overlap': flag(false),
}

/** The voices and sounds that tell of what happens. */
export const soundPacks: Subject<SoundPackStore, object, typeof SETTINGS> = {
  settings: SETTINGS,
  settingsPages: {
    sounds: {
      section: 'audio',
      place: 25,
      icon: 'client-soundpack',
      load: async () => (await import('./SoundSettings.tsx')).SoundSettings,
    },
  },
  extensions: {
    soundpack: async () => (await import('./extension-kind.tsx')).soundPackKind,
  },

  store: createSoundPacks,
  eventsOfAllTabs: (_, get) => createCues(get),
  started() {
    if (isMainWindow() && isServed('soundPacks.getActive'))
      hydrateActiveSoundPack().catch((error) => console.warn('[soundpack] hydrate active failed', error))
  },
}

function createSoundPacks(set: SetClientState, get: GetClientState): SoundPackStore {
  let reading = Promise.resolve()
  let next: Promise<void> | undefined

  async function read() {
    try {
      const packs = await brondalInvoke('soundPacks.list')
      if (JSON.stringify(packs) !== JSON.stringify(get().importedSoundPacks))
        set({ importedSoundPacks: packs })
    } catch (error) {
      console.warn('[soundpack] list imported failed', error)
    }
  }

  return {
    importedSoundPacks: [],
    hearSound,
    refreshImportedSoundPacks() {
      // What is being read now may be older than what people have just done.
      next ??= reading.then(() => {
        next = undefined
        reading = read()
        return reading
      })
      return next
    },
  }
}

import { useEffect } from 'react'
import { useSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import { allSoundPacks, type SoundPackEntry } from './packs.ts'

/** All packs, and which one people have chosen. That one may be gone: `chosen` is undefined then. */
export function useSoundPacks() {
  const imported = useClientStore((state) => state.importedSoundPacks)
  const chosenId = useSetting('brondal.settings.audio.soundpack')
  const packs = allSoundPacks(imported)
  return { packs, chosenId, chosen: packs.find(({ id }) => id === chosenId) }
}

/** People change their packs in their file manager, and come back to hear them. */
export function useFreshSoundPacks(): void {
  useEffect(() => {
    const { refreshImportedSoundPacks } = useClientStore.getState()
    refreshImportedSoundPacks()
    window.addEventListener('focus', refreshImportedSoundPacks)
    return () => window.removeEventListener('focus', refreshImportedSoundPacks)
  }, [])
}

/** What a choice list shows. A pack that is gone keeps its place there. */
export const packOptions = (
  packs: readonly SoundPackEntry[],
  chosenId: string,
  notLoaded: string,
): [id: string, name: string][] => [
  ...packs.map(({ id, name, source }): [string, string] => [id, source === 'imported' ? `${name} ★` : name]),
  ...(packs.some(({ id }) => id === chosenId) ? [] : [[chosenId, notLoaded] as [string, string]]),
]

import type { ActiveSoundPack } from '@brondal/shared/sound-packs/records.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { readSetting, writeSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import { allSoundPacks } from './packs.ts'

const SOUNDPACK_SETTING = 'brondal.settings.audio.soundpack'
const SOUNDPACK_SYNC_KEY = 'brondal.settings.audio.soundpackSync'

export const getSelectedSoundPackId = () => readSetting(SOUNDPACK_SETTING)

/** Counts at the next sound, in every window. */
export function setSelectedSoundPackId(packId: string): void {
  rememberChoice(packId, Date.now())
  tellMainProcess(packId)
}

/** The main process has chosen, or keeps what another window chose. */
export function rememberChoice(packId: string, chosenAt: number): void {
  writeSetting(SOUNDPACK_SETTING, packId)
  writeSetting(SOUNDPACK_SYNC_KEY, chosenAt)
}

function tellMainProcess(packId: string): void {
  brondalInvoke('soundPacks.setActive', packId).catch((error) =>
    console.warn('[soundpack] persist active failed', error),
  )
}

/** Main process and pages both keep the choice. When they differ, as after a restored backup, one of them counts. */
export async function hydrateActiveSoundPack(): Promise<void> {
  const [active] = await Promise.all([
    brondalInvoke('soundPacks.getActive'),
    useClientStore.getState().refreshImportedSoundPacks(),
  ])
  const here = { id: getSelectedSoundPackId(), updatedAt: readSetting(SOUNDPACK_SYNC_KEY) }
  const packs = allSoundPacks(useClientStore.getState().importedSoundPacks)
  const chosen = newestChoice(active, here, (id) => packs.some((pack) => pack.id === id))
  if (chosen !== here) rememberChoice(chosen.id, chosen.updatedAt ?? Date.now())
  else if (here.updatedAt > 0 && here.id !== active.id) tellMainProcess(here.id)
}

type Choice = { id: string; updatedAt?: number }

/** A pack that is there goes before one that is gone, and a later choice before an earlier one. */
export function newestChoice<Here extends Choice>(
  { persisted, ...there }: ActiveSoundPack,
  here: Here,
  isAvailable: (id: string) => boolean,
): Choice | Here {
  if (!persisted) return here
  if (isAvailable(there.id) !== isAvailable(here.id)) return isAvailable(there.id) ? there : here
  return (here.updatedAt ?? 0) > (there.updatedAt ?? 0) ? here : there
}

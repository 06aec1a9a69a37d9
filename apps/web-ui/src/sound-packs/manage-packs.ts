import type { PackCatalogEntry } from '@brondal/shared/pack-catalog/records.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { askToConfirm } from '../dialogs/confirm.ts'
import { t } from '../i18n/language.ts'
import { useClientStore } from '../store/client-store.ts'
import { requestTextInput } from '../text-input/request.ts'
import { getSelectedSoundPackId, setSelectedSoundPackId } from './chosen-pack.ts'
import { hearSound, playSound } from './play-sound.ts'

const refresh = () => useClientStore.getState().refreshImportedSoundPacks()

/** People hear at once what they have chosen. */
export async function chooseSoundPack(packId: string): Promise<void> {
  setSelectedSoundPackId(packId)
  await hearSound('sound.test')
}

export async function importSoundPack(): Promise<void> {
  const { id } = await brondalInvoke('soundPacks.import')
  await takeNewPack(id)
}

export async function downloadSoundPack(entry: PackCatalogEntry): Promise<void> {
  const { catalogId, downloadUrl, name } = entry
  // A pack is worth having without its picture, too.
  const imageUrl = URL.canParse(entry.imageUrl ?? '') ? entry.imageUrl : undefined
  const { id } = await brondalInvoke('soundPacks.download', { catalogId, downloadUrl, imageUrl, name })
  await takeNewPack(id)
}

/** It is there, also when it has no sound to try it by. */
async function takeNewPack(packId: string): Promise<void> {
  await refresh()
  setSelectedSoundPackId(packId)
  playSound('sound.test')
}

export async function openSoundPackFolder(): Promise<void> {
  await brondalInvoke('soundPacks.openFolder')
  await refresh()
}

/** Asks for the name of an empty pack. It is chosen at once, and sounds as soon as people put files into it. */
export async function createSoundPackFolder(): Promise<void> {
  const name = await requestTextInput({
    title: t('settings.sounds.createFolderTitle'),
    label: t('settings.sounds.createFolderPrompt'),
    initialValue: t('settings.sounds.createFolderDefault'),
    maxLength: 60,
    allowEmpty: true,
  })
  if (name === null) return
  const { id } = await brondalInvoke('soundPacks.createFolder', name.trim())
  await refresh()
  setSelectedSoundPackId(id)
}

export async function deleteImportedSoundPack(
  { id, name }: { id: string; name: string },
  text: 'settings.sounds.deleteConfirm' | 'extensions.confirmUninstallPack' = 'settings.sounds.deleteConfirm',
): Promise<void> {
  const question = t(text, { name })
  if (!(await askToConfirm({ question, act: t('common.delete') }))) return
  await brondalInvoke('soundPacks.delete', id)
  if (getSelectedSoundPackId() === id) setSelectedSoundPackId('speech')
  await refresh()
}

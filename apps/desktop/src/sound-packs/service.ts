import { keptForApplication } from '../application/kept.ts'
import { createActivePack, isPackAvailable } from './active-pack.ts'
import { backfillMissingPackImages, downloadPack } from './catalogue.ts'
import { importPath } from './import.ts'
import { createFolder, deletePack, listImported } from './installed.ts'

/** All that becomes of sound packs. Only the chosen one is remembered: the rest is read from the folders each time. */
export function createSoundPackService(settingsFolder: string) {
  const { readActivePack, setActivePackId } = createActivePack(settingsFolder)
  return {
    readActivePack,
    setActivePackId,
    listImported,
    importPath,
    createFolder,
    backfillMissingPackImages,

    async downloadPackFromUrl(...download: Parameters<typeof downloadPack>) {
      const pack = await downloadPack(...download)
      // Whoever hears the default pack in place of one that is gone has been waiting for another.
      if (!(await isPackAvailable((await readActivePack()).id))) await setActivePackId(pack.id)
      return pack
    },

    async deleteImported(packId: string) {
      await deletePack(packId)
      if ((await readActivePack()).id === packId) await setActivePackId('speech')
    },
  }
}

export const soundPacksOf = keptForApplication(({ settingsFolder }) => createSoundPackService(settingsFolder))

/*
 * Connects the requests of the windows with the sound pack service of the application. At the
 * start it registers the address for pack pictures and clears away packs that were cut off while
 * being built. Requests mostly pass straight to the service. Changes of the active pack and the
 * progress of downloads are also broadcast, so that windows which didn't ask can follow.
 */
import { mkdir, readFile } from 'node:fs/promises'
import { type BrowserWindow, dialog, shell } from '@brondal/shell/index.ts'
import type { Subject } from '../application/subject.ts'
import { listCatalogue } from '../catalogue/contract.ts'
import { t } from '../i18n/app-locale.ts'
import { Failure } from '../i18n/failure.ts'
import { inWindow } from '../windows/asker.ts'
import { broadcast } from '../windows/broadcast.ts'
import { removeCutOffPacks } from './install.ts'
import { packsFolder, resolvePlayableFile, servePackImages } from './pack-files.ts'
import { soundPacksOf } from './service.ts'

/** The voices and sounds that tell what happens. */
export const soundPacks = {
  started() {
    servePackImages()
    return removeCutOffPacks()
  },
  requests: {
    'soundPacks.list': (_, { application }) => soundPacksOf(application).listImported(),
    'soundPacks.readSound': async ({ packId, file }) => ({
      data: await readFile(await resolvePlayableFile(packId, file)),
    }),
    'soundPacks.getActive': (_, { application }) => soundPacksOf(application).readActivePack(),
    'soundPacks.setActive': async (asked, { application }) => {
      const packs = soundPacksOf(application)
      const id = await packs.setActivePackId(asked)
      // People may have chosen the next one by now.
      if ((await packs.readActivePack()).id === id) broadcast('soundPacks.activeChanged', { id })
      return { ok: true, id }
    },

    'soundPacks.import': inWindow(async (_, { window, application }) =>
      soundPacksOf(application).importPath(await choosePack(window)),
    ),
    'soundPacks.delete': async (packId, { application }) => {
      const packs = soundPacksOf(application)
      await packs.deleteImported(packId)
      // Sent after each deletion, whether or not the active pack was the one deleted. The id is
      // read afterwards, when the service may already have gone back to `speech`.
      broadcast('soundPacks.activeChanged', { id: (await packs.readActivePack()).id })
      return { ok: true }
    },
    'soundPacks.openFolder': async () => {
      const path = packsFolder()
      // Before the first import the folder may not exist, and there would be nothing to open.
      await mkdir(path, { recursive: true })
      const failure = await shell.openPath(path)
      // `openPath` reports a failure as text instead of throwing, so it has to be turned into an
      // error here.
      if (failure) throw new Error(failure)
      return { ok: true, path }
    },
    'soundPacks.createFolder': async (name, { application }) => {
      // A name of nothing but spaces counts as none, and gets the translated default.
      const created = await soundPacksOf(application).createFolder(
        name?.trim() || t('settings.sounds.createFolderDefault'),
      )
      // Where nothing opens it, people find it by its path.
      await shell.openPath(created.path)
      return { ok: true, ...created }
    },

    'soundPacks.listCatalog': async ({ type }, { application }) => {
      const entries = await listCatalogue(type)
      // The list is answered after this has ended, so a slow backfill also delays the catalogue.
      await soundPacksOf(application).backfillMissingPackImages(entries)
      return entries
    },
    'soundPacks.download': (request, { application }) => {
      const { catalogId } = request
      // The service reports a bare number. The `catalogId` goes with it so that windows can tell
      // several downloads apart.
      const progress = (progress: number) =>
        broadcast('soundPacks.downloadProgressed', { catalogId, progress })
      return soundPacksOf(application).downloadPackFromUrl(request, progress)
    },
  },
} satisfies Subject

async function choosePack(window: BrowserWindow): Promise<string> {
  const {
    filePaths: [path],
  } = await dialog.showOpenDialog(window, {
    title: t('soundpack.importDialogTitle'),
    filters: [
      { name: t('soundpack.filterName'), extensions: ['zip', 'ts3_soundpack', 'ini', 'json', 'wav'] },
      { name: t('common.allFiles'), extensions: ['*'] },
    ],
  })
  // A cancelled dialog answers with no paths, which leaves `path` undefined. The `Failure` ends
  // the request before `importPath` is called.
  if (!path) throw new Failure('soundpack.importCancelled')
  return path
}

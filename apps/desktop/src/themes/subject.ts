/*
 * Answers what the windows ask about themes and tells them all when the worn one changes. Requests
 * that add, choose or delete go to the theme service first and then to tellAll, which reads the
 * active theme afresh and broadcasts it. The id last sent or answered is kept in wornId, for the
 * whole module, so that listing can notice a folder that vanished or returned in between.
 */
import { mkdir } from 'node:fs/promises'
import type { ThemeListEntry } from '@brondal/shared/theme/records.ts'
import { type BrowserWindow, dialog, shell } from '@brondal/shell/index.ts'
import type { Program, Subject } from '../application/subject.ts'
import { t } from '../i18n/app-locale.ts'
import { Failure } from '../i18n/failure.ts'
import { inWindow } from '../windows/asker.ts'
import { broadcast } from '../windows/broadcast.ts'
import { removeCutOffThemes } from './install.ts'
import { themesOf } from './service.ts'
import { getThemeDir, themesFolder } from './theme-files.ts'

/** Looks of the program that people make and exchange. */
export const themes = {
  started: removeCutOffThemes,
  requests: {
    'themes.list': async (_, { application }) => {
      // The folder of the chosen one may have gone, or come back.
      if ((await themesOf(application).getActivePayload()).id !== wornId) await tellAll(application)
      return themesOf(application).listInstalled()
    },
    'themes.getActive': async (_, { application }) => {
      // Whoever asks wears the answer, so it counts as worn, and the next list broadcasts nothing
      // unless the theme has changed since.
      const theme = await themesOf(application).getActivePayload()
      wornId = theme.id
      return theme
    },
    'themes.setActive': async (asked, { application }) => {
      const id = await themesOf(application).setActive(asked)
      await tellAll(application)
      return { ok: true, id }
    },

    'themes.create': async (name, { application }) => {
      // A missing name and one of spaces alone both become the default label.
      const label = name?.trim() || t('extensions.themeCreateDefault')
      const { id } = await themesOf(application).createFromTemplate(label)
      await tellAll(application)
      const path = (await getThemeDir(id))!
      // Where nothing opens it, the theme's own button says where it lies.
      shell.openPath(path)
      return { ok: true, path, id }
    },
    'themes.import': inWindow(async (_, { window, application }) =>
      added(application, await themesOf(application).importPath(await chooseTheme(window))),
    ),
    'themes.download': async (request, { application }) => {
      // Each report of progress carries the catalogId, so that windows can tell which download it
      // belongs to.
      const { catalogId } = request
      const progress = (progress: number) =>
        broadcast('soundPacks.downloadProgressed', { catalogId, progress })
      return added(application, await themesOf(application).downloadFromUrl(request, progress))
    },
    'themes.delete': async (id, { application }) => {
      await themesOf(application).deleteTheme(id)
      await tellAll(application)
      return { ok: true }
    },
    'themes.openFolder': async (id) => {
      // The folder of all themes is opened when no id is given or the id leads nowhere, so it has
      // to exist beforehand.
      await mkdir(themesFolder(), { recursive: true })
      const path = (await getThemeDir(id ?? '')) ?? themesFolder()
      // Any text that openPath answers with counts as a failure. An empty one means that the
      // folder was opened.
      if (await shell.openPath(path)) throw new Failure('theme.folderNotOpened', { path })
      return { ok: true, path }
    },
  },
} satisfies Subject

async function added(application: Program, theme: ThemeListEntry): Promise<ThemeListEntry> {
  await tellAll(application)
  return theme
}

let newest: object
/** What the windows wear. */
let wornId: string | undefined

/** Every window wears at once what people have chosen last. */
async function tellAll(application: Program): Promise<void> {
  // A fresh object marks this call. If another call starts while the theme is being read, newest
  // is no longer this one and the older answer is dropped, so a slow read cannot overwrite a later
  // choice.
  const change = {}
  newest = change
  const theme = await themesOf(application).getActivePayload()
  if (newest !== change) return
  wornId = theme.id
  broadcast('themes.activeChanged', theme)
}

async function chooseTheme(window: BrowserWindow): Promise<string> {
  const {
    filePaths: [path],
  } = await dialog.showOpenDialog(window, {
    title: t('theme.importTitle'),
    filters: [
      { name: t('theme.fileType'), extensions: ['zip', 'css', 'json'] },
      { name: t('common.allFiles'), extensions: ['*'] },
    ],
  })
  // Closing the dialog without a choice leaves no path. The failure ends the request before
  // anything is imported or broadcast.
  if (!path) throw new Failure('soundpack.importCancelled')
  return path
}

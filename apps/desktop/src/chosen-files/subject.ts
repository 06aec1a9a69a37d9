import { writeFile } from 'node:fs/promises'
import { pipeline } from 'node:stream/promises'
import { app, dialog } from '@brondal/shell/index.ts'
import type { Subject } from '../application/subject.ts'
import { saveWholeFile } from '../files/whole-file.ts'
import { t } from '../i18n/app-locale.ts'
import { inWindow } from '../windows/asker.ts'
import { claimUserWriteTarget, isUploadCopy, rememberUserSavePath } from './write-guard.ts'

const FOLDERS = ['home', 'appData', 'userData', 'temp', 'exe', 'desktop', 'documents', 'downloads'] as const

/** The files that people choose, and the bytes that the pages write into them. */
export const files = {
  requests: {
    'app.showOpenDialog': inWindow(async ({ title, directory, multiSelections, filters }, { window }) => {
      const { filePaths } = await dialog.showOpenDialog(window, {
        title: title || t(directory ? 'desktop.openFolder' : 'desktop.openFile'),
        properties: [
          directory ? 'openDirectory' : 'openFile',
          ...(multiSelections ? ['multiSelections' as const] : []),
        ],
        filters: directory ? undefined : filters,
      })
      return filePaths.length > 1 ? filePaths : (filePaths[0] ?? null)
    }),

    'app.showSaveDialog': inWindow(async ({ title, defaultPath, filters }, { window }) => {
      const { filePath } = await dialog.showSaveDialog(window, {
        title: title || t('desktop.saveFile'),
        defaultPath,
        filters,
      })
      if (!filePath) return null
      rememberUserSavePath(filePath)
      return filePath
    }),

    'app.getFolder': (name) => {
      const folder = FOLDERS.find((each) => each === name)
      if (!folder) throw new Error(`There is no folder "${name}".`)
      return app.getPath(folder)
    },

    'app.writeFile': async ({ path, data }) => {
      // Others may write to the temporary folder, too: a copy never goes through a link that they have put there.
      if (isUploadCopy(path, app.getPath('temp'))) await writeFile(path, data, { flag: 'wx', mode: 0o600 })
      else await saveWholeFile(claimUserWriteTarget(path), (target) => pipeline([data], target))
      return { ok: true }
    },
  },
} satisfies Subject

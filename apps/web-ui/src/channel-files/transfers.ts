import { visibleName } from '@brondal/shared/channel-files/file-names.ts'
import type { ChannelFileEntry } from '@brondal/shared/channel-files/records.ts'
import { brondalInvoke, brondalOn } from '../bridge/brondal.ts'
import { t } from '../i18n/language.ts'
import { readSetting, writeSetting } from '../settings/settings.ts'
import { confirmOnActiveTab } from '../text-input/tab-prompt.ts'
import { eachInTurn, whileBusy } from './batch.ts'
import type { BrowserParts } from './browser-state.ts'
import { localPathOf } from './dropped-files.ts'
import { isFolder } from './entries.ts'
import { basenameLocal, dirnameLocal, joinLocal } from './local-paths.ts'

export type TransferOperations = {
  /** Each to a place that people choose for it. */
  download(files: readonly ChannelFileEntry[]): Promise<void>
  chooseUploads(): Promise<void>
  uploadDropped(files: File[]): Promise<void>
  /** Shows how far the transfers of the tab are, until the returned function is called. */
  followTransfers(connectionId: string | null): () => void
}

const DOWNLOAD_FOLDER = 'brd2.fileBrowser.downloadDir'
const SHOWN_AFTER_END_MS = { finished: 900, error: 2500 }

export function createTransfers(parts: BrowserParts): TransferOperations {
  const { channel, ask, set, get } = parts

  /** Answers false when people don't want the file after all. */
  async function download({ name, path }: ChannelFileEntry): Promise<boolean> {
    const destinationPath = await brondalInvoke('app.showSaveDialog', {
      title: t('channelFiles.saveFileTitle'),
      // The server chooses the name, but no folder.
      defaultPath: joinLocal(readSetting(DOWNLOAD_FOLDER), name.replace(/[/\\]/g, '')),
    })
    if (!destinationPath) return false
    writeSetting(DOWNLOAD_FOLDER, dirnameLocal(destinationPath))
    await ask('connection.downloadChannelFile', { ...channel, path, name, destinationPath })
    return true
  }

  async function upload(sourcePaths: string[]): Promise<void> {
    const { path, entries } = get()
    const nameOf = (sourcePath: string) => visibleName(basenameLocal(sourcePath))
    const taken = new Set(entries.filter((entry) => !isFolder(entry)).map(({ name }) => name))
    const replaced = sourcePaths.map(nameOf).filter((name) => taken.has(name))
    if (replaced.length > 0 && !(await confirmReplacing(replaced))) return
    // The main process takes one after the other. So all of them arrive, even when this window closes.
    const uploads = sourcePaths.map((sourcePath) => {
      const overwrite = taken.has(nameOf(sourcePath))
      const ended = ask('connection.uploadChannelFile', { ...channel, path, sourcePath, overwrite })
      ended.catch(() => {})
      return { sourcePath, ended }
    })
    const { length: count } = await eachInTurn(parts, uploads, {
      nameOf: ({ sourcePath }) => basenameLocal(sourcePath),
      failed: 'channelFiles.uploadFailed',
      act: ({ ended }) => ended,
    })
    await get().list(path, { keepsError: true })
    if (count === 1) set({ status: t('channelFiles.uploadedSingle') })
    else if (count > 1) set({ status: t('channelFiles.uploadedMultiple', { count }) })
  }

  return {
    async download(files) {
      const [first] = files
      if (!first || get().isBusy) return
      await whileBusy(parts, async () => {
        const done =
          files.length === 1
            ? files.slice(0, Number(await download(first)))
            : await eachInTurn(parts, files, {
                nameOf: ({ name }) => name,
                failed: 'channelFiles.downloadFailed',
                act: download,
              })
        const { length: count, 0: only } = done
        if (count > 1) set({ status: t('channelFiles.downloadedMultiple', { count }) })
        else if (only) set({ status: t('channelFiles.downloadStatus', { name: only.name }) })
      })
    },

    async chooseUploads() {
      await whileBusy(parts, async () => {
        const chosen = await brondalInvoke('app.showOpenDialog', {
          title: t('channelFiles.uploadFilesTitle'),
          multiSelections: true,
        })
        const sourcePaths = [chosen ?? []].flat()
        if (sourcePaths.length > 0) await upload(sourcePaths)
      })
    },

    async uploadDropped(dropped) {
      const files = dropped.filter(({ size }) => size > 0)
      if (files.length === 0 || get().isBusy) return
      await whileBusy(parts, async () => {
        const sourcePaths: string[] = []
        await eachInTurn(parts, files, {
          nameOf: ({ name }) => name,
          failed: 'channelFiles.uploadPrepareFailed',
          act: async (file) => sourcePaths.push(await localPathOf(file)),
        })
        if (sourcePaths.length > 0) await upload(sourcePaths)
      })
    },

    followTransfers(connectionId) {
      let timer: ReturnType<typeof setTimeout> | undefined
      const unsubscribe = brondalOn('connection.fileTransferProgressed', (transfer) => {
        if (transfer.connectionId !== connectionId) return
        clearTimeout(timer)
        set({ transfer })
        if (transfer.status === 'running') return
        timer = setTimeout(() => set({ transfer: null }), SHOWN_AFTER_END_MS[transfer.status])
      })
      return () => {
        clearTimeout(timer)
        unsubscribe()
      }
    },
  }
}

function confirmReplacing(names: string[]): Promise<boolean> {
  const [name] = names
  const question =
    names.length === 1
      ? t('channelFiles.replaceOne', { name })
      : t('channelFiles.replaceSeveral', { count: names.length })
  return confirmOnActiveTab({ question, act: t('channelFiles.replace') })
}

/** Where the last file was saved, or where the system keeps downloads. */
export async function findDownloadFolder(): Promise<void> {
  if (readSetting(DOWNLOAD_FOLDER)) return
  const folder = await brondalInvoke('app.getFolder', 'downloads').catch(() => '')
  if (folder) writeSetting(DOWNLOAD_FOLDER, folder)
}

import type { ChannelFileEntry } from '@brondal/shared/channel-files/records.ts'
import { t } from '../i18n/language.ts'
import { confirmOnActiveTab } from '../text-input/tab-prompt.ts'
import { eachInTurn, whileBusy } from './batch.ts'
import type { BrowserParts } from './browser-state.ts'
import { only } from './selection.ts'

export type ChangeOperations = {
  /** After people have said that they mean it. */
  remove(entries: readonly ChannelFileEntry[]): Promise<void>
  createFolder(typed: string): Promise<void>
  rename(entry: ChannelFileEntry, typed: string): Promise<void>
}

export function createChanges(parts: BrowserParts): ChangeOperations {
  const { channel, ask, set, get } = parts

  return {
    async remove(entries) {
      const [first] = entries
      if (!first || get().isBusy) return
      const question =
        entries.length === 1
          ? t('channelFiles.deleteConfirmSingle', { name: first.name })
          : t('channelFiles.deleteConfirmMultiple', { count: entries.length })
      if (!(await confirmOnActiveTab({ question, act: t('common.delete') }))) return
      await whileBusy(parts, async () => {
        const { length: count } = await eachInTurn(parts, entries, {
          nameOf: ({ name }) => name,
          failed: 'channelFiles.deleteFailed',
          act: ({ path, name }) => ask('connection.deleteChannelFile', { ...channel, path, name }),
        })
        await get().list(undefined, { keepsError: true })
        if (count === 1) set({ status: t('channelFiles.deletedSingle') })
        else if (count > 1) set({ status: t('channelFiles.deletedMultiple', { count }) })
      })
    },

    async createFolder(typed) {
      const name = withoutSlashes(typed).trim()
      if (get().isBusy) return
      if (!isValidRemoteFileName(name)) return set({ error: t('channelFiles.invalidName') })
      await whileBusy(parts, async () => {
        await ask('connection.createChannelFolder', { ...channel, path: get().path, name })
        set({ field: null, status: t('channelFiles.folderCreated', { name }) })
        await get().list()
      })
    },

    async rename(entry, typed) {
      const newName = withoutSlashes(typed).trim()
      const { path, name } = entry
      if (get().isBusy) return
      if (newName === name) return set({ field: null })
      if (!isValidRemoteFileName(newName)) return set({ error: t('channelFiles.invalidName') })
      await whileBusy(parts, async () => {
        await ask('connection.renameChannelFile', { ...channel, path, name, newName })
        set({ field: null, status: t('channelFiles.renamed', { oldName: name, newName }) })
        // Whoever left the field for another entry means that one.
        const isMeant = get().selection.names.join() === name
        await get().list()
        if (isMeant) get().select(only(newName))
      })
    },
  }
}

export const withoutSlashes = (name: string) => name.replace(/[/\\]/g, '')

const isValidRemoteFileName = (name: string) => !['', '.', '..'].includes(name)

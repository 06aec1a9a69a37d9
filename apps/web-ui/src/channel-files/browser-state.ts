import type { ChannelFileEntry, FileTransferProgress } from '@brondal/shared/channel-files/records.ts'
import { classifyChannelJoinError } from '@brondal/shared/channels/join-errors.ts'
import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { AskTab } from '../bridge/brondal.ts'
import { t } from '../i18n/language.ts'
import { requestTextInput } from '../text-input/request.ts'
import { parentPath, typedPath } from './entries.ts'
import { NOTHING, only, remaining, type Selection } from './selection.ts'

/** What people have opened a field for. An entry gets a new name in its own. */
type OpenField = 'search' | 'newFolder' | ChannelFileEntry | null

export type BrowserState = {
  /** The folder that is shown, and what stands in its field. */
  path: string
  typedPath: string
  entries: readonly ChannelFileEntry[]
  isLoading: boolean
  error: string
  /** Why nobody knows what the folder holds. */
  unlisted: string
  status: string
  /** Something is being changed or moved. Nothing else may begin. */
  isBusy: boolean
  /** How far it is with several entries. */
  batch: { index: number; count: number } | null
  selection: Selection
  field: OpenField
  query: string
  transfer: FileTransferProgress | null
}

export type ListingOperations = {
  /** Lists a folder, or the shown one again. `keepsError`: what has failed before stays to be read. */
  list(path?: string, options?: { keepsError?: boolean }): Promise<void>
  goUp(): void
  goTo(typed: string): void
  select(selection: Selection): void
  openField(field: OpenField): void
}

/** Whose files the window shows. With a bot, people pick songs for it. */
export type FilesTarget = { channelId: string; channelName: string; pickAudioForBotId?: string }

export type BrowserParts = FilesTarget & {
  /** What every request names. The password is there once people have typed it. */
  channel: { channelId: string; password?: string }
  ask: AskTab
  set(change: Partial<BrowserState>): void
  get(): BrowserState & ListingOperations
}

export function createListing({ channel, channelName, ask, set, get }: BrowserParts): ListingOperations {
  let latest: { path: string } | undefined

  /** Whoever is not in the channel needs its password for the files, too. */
  async function readEntries(path: string): Promise<readonly ChannelFileEntry[]> {
    try {
      return await ask('connection.listChannelFiles', { ...channel, path })
    } catch (error) {
      if (classifyChannelJoinError(error).kind !== 'password') throw error
      const password = await requestTextInput({
        title: t('channelPassword.title'),
        label: t('channelPassword.prompt', { channel: channelName }),
        message: channel.password && t('channels.passwordWrong'),
        type: 'password',
      })
      if (password === null) throw error
      channel.password = password
      return readEntries(path)
    }
  }

  return {
    async list(path = get().path, { keepsError = false } = {}) {
      if (!channel.channelId) return set({ isLoading: false, error: t('channelFiles.noChannel') })
      const listing = { path }
      latest = listing
      // The folder that is shown stays in view, with what is selected there, until its newer list is there.
      if (path !== get().path) set({ entries: [], selection: NOTHING })
      set({ isLoading: true, unlisted: '', ...(!keepsError && { error: '' }) })
      const found = await readEntries(path).then(
        (entries) => ({ entries, path, typedPath: path }),
        (error) => ({ entries: [], unlisted: errorText(error) }),
      )
      // People have gone on meanwhile.
      if (latest !== listing) return
      const selection = remaining(get().selection, found.entries)
      set({ ...found, selection, isLoading: false })
    },

    goUp() {
      if (get().path !== '/') get().list(parentPath(get().path))
    },

    goTo(typed) {
      const path = typedPath(typed)
      // After a wrong path, nothing of the folder is in view.
      if (path === get().path && (path === latest?.path || !get().unlisted)) set({ typedPath: path })
      else get().list(path)
    },

    select: (selection) => set({ selection }),

    openField(field) {
      set({ field, ...(isEntry(field) && { selection: only(field.name) }) })
    },
  }
}

export const isEntry = (field: OpenField): field is ChannelFileEntry =>
  typeof field === 'object' && field !== null

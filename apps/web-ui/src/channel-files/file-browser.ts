import type { ChannelFileEntry } from '@brondal/shared/channel-files/records.ts'
import { create } from 'zustand'
import type { AskTab } from '../bridge/brondal.ts'
import {
  type BrowserParts,
  type BrowserState,
  createListing,
  type FilesTarget,
  type ListingOperations,
} from './browser-state.ts'
import { type ChangeOperations, createChanges } from './changes.ts'
import { joinRemotePath } from './entries.ts'
import { NOTHING } from './selection.ts'
import { createPicks, type PickOperations } from './song-picks.ts'
import { createTransfers, type TransferOperations } from './transfers.ts'

export type FileBrowser = BrowserState &
  ListingOperations &
  TransferOperations &
  ChangeOperations &
  PickOperations & { open(entry: ChannelFileEntry): void }

export type UseFileBrowser = ReturnType<typeof createFileBrowser>

/** It stays when the window goes on to another channel. */
export const useFileView = create(() => ({ isGrid: true }))

/** The files of one channel while its window shows them. What has begun here ends here, whatever is shown by then. */
export const createFileBrowser = (target: FilesTarget, ask: AskTab) =>
  create<FileBrowser>()((set, get) => {
    const channel = { channelId: target.channelId }
    const parts: BrowserParts = { ...target, channel, ask, set, get }
    return {
      path: '/',
      typedPath: '/',
      entries: [],
      isLoading: true,
      error: '',
      unlisted: '',
      status: '',
      isBusy: false,
      batch: null,
      selection: NOTHING,
      field: null,
      query: '',
      transfer: null,
      ...createListing(parts),
      ...createTransfers(parts),
      ...createChanges(parts),
      ...createPicks(parts),

      open(entry) {
        const { isBusy, isPicking, list, addToPlaylist, download } = get()
        if (isBusy) return
        if (entry.type === 'directory') list(joinRemotePath(entry.path, entry.name))
        else if (isPicking) addToPlaylist([entry])
        else download([entry])
      },
    }
  })

import type { ChannelFileEntry } from '@brondal/shared/channel-files/records.ts'
import { t } from '../i18n/language.ts'
import { eachInTurn, whileBusy } from './batch.ts'
import type { BrowserParts } from './browser-state.ts'
import { isAudioFile, isFolder } from './entries.ts'

export type PickOperations = {
  /** People choose songs for a music bot here. Nothing else can be done with the files then. */
  isPicking: boolean
  addToPlaylist(entries: readonly ChannelFileEntry[]): Promise<void>
}

export function createPicks(parts: BrowserParts): PickOperations {
  const { channelId, pickAudioForBotId: botId = '', ask, set, get } = parts

  return {
    isPicking: botId !== '',

    async addToPlaylist(entries) {
      if (get().isBusy) return
      const songs = entries.filter(isSong)
      if (songs.length === 0) return set({ error: t('channelFiles.noAudioSelected') })
      await whileBusy(parts, async () => {
        const added = await eachInTurn(parts, songs, {
          nameOf: ({ name }) => name,
          failed: 'channelFiles.addFailed',
          act: ({ path, name }) => ask('musicBots.addFileSong', { botId, channelId, path, name }),
        })
        const { length: count, 0: only } = added
        if (count > 1) set({ status: t('channelFiles.addedMultiple', { count }) })
        else if (only) set({ status: t('channelFiles.addedSingle', { name: only.name }) })
      })
    },
  }
}

export const isSong = (entry: ChannelFileEntry) => !isFolder(entry) && isAudioFile(entry.name)

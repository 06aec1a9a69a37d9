import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { BotInfo } from '@brondal/shared/music-bots/records.ts'
import type { AskTab } from '../bridge/brondal.ts'
import type { Subject } from '../store/subject.ts'
import { treeClientNickname } from '../store/walk-tree.ts'
import type { BotTarget } from './manage/ManageBotDialog.tsx'
import { isRead } from './song.ts'

type MusicBotsStore = {
  botInfo: BotInfo | null
  /** Asks the server. */
  refreshBot(): Promise<void>
  /** Shows what the main process knows by now. */
  rereadBot(): Promise<void>
  controlBot(action: 'play' | 'pause' | 'stop' | 'next' | 'previous'): Promise<void>
  setBotVolume(volume: number): Promise<void>
  seekBot(position: number): Promise<void>
  selectBotTrack(trackId: number): Promise<void>
  removeBotSong(trackId: number): Promise<void>
}

/** Works the music bot whose details are shown. */
export const musicBots: Subject<MusicBotsStore, { manageBotTarget: BotTarget; addSongTarget: BotTarget }> = {
  tabChosen: () => ({ botInfo: null }),
  tabRead: () => ({ botInfo: null }),

  dialogs: {
    manageBotTarget: {
      belongsTo: 'connection',
      load: async () => (await import('./manage/ManageBotDialog.tsx')).ManageBotDialog,
    },
    addSongTarget: {
      belongsTo: 'connection',
      load: async () => (await import('./manage/AddSongDialog.tsx')).AddSongDialog,
    },
  },

  events: (_, get) => ({
    'musicBots.playerChanged': ({ botId }) => void (get().botInfo?.id === botId && get().rereadBot()),
  }),

  store(_, get) {
    let asked = 0
    let shown = 0

    async function work(request: (ask: AskTab, botId: string) => Promise<BotInfo | null>) {
      const botId = get().botInfo?.id
      if (!botId) return
      const tab = get().shownTab()
      const number = ++asked
      const botInfo = await request(tab.ask, botId)
      // By now people may look at something else, or see what came of a later click.
      const isWanted = get().botInfo?.id === botId && number > shown
      if (!botInfo || !isWanted || !tab.isShown()) return
      shown = number
      tab.show({ botInfo })
    }

    /** People are told why nothing happens. */
    async function act(request: Parameters<typeof work>[0]) {
      const tab = get().shownTab()
      await work(request).catch((error) => get().pushLocalEvent(errorText(error), 'error', tab))
    }

    return {
      botInfo: null,
      // The next one comes in a moment.
      refreshBot: () => work((ask, botId) => ask('musicBots.refresh', botId)).catch(() => {}),
      rereadBot: () =>
        work(async (ask, botId) => {
          const bot = await ask('connection.getBotInfo', botId)
          return bot && isRead(bot) ? bot : null
        }).catch(() => {}),
      controlBot: (action) => act((ask, botId) => ask('musicBots.control', { botId, action })),
      setBotVolume: (volume) => act((ask, botId) => ask('musicBots.setVolume', { botId, volume })),
      seekBot: (position) => act((ask, botId) => ask('musicBots.seek', { botId, position })),
      selectBotTrack: (trackId) => act((ask, botId) => ask('musicBots.selectTrack', { botId, trackId })),
      removeBotSong: (trackId) => act((ask, botId) => ask('musicBots.removeSong', { botId, trackId })),
    }
  },
}

/** Some servers list music bots as ordinary clients: then only the nickname tells. */
export function looksLikeMusicBot(node: TreeNode | null): boolean {
  if (node?.type !== 'user') return node?.type === 'bot'
  return /quorv bot|music bot|duradaro|(?<![a-z])bot(?![a-z])/.test(treeClientNickname(node).toLowerCase())
}

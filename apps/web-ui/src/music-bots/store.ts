import type { BotInfo } from '@brondal/shared/records/music-bots.ts'
import type { TreeNode } from '@brondal/shared/records/tree-info.ts'
import type { AskTab } from '../bridge/brondal.ts'
import { treeClientNickname } from '../channel-tree/walk.ts'
import type { Subject } from '../store/subject.ts'

export type MusicBotsStore = {
  botInfo: BotInfo | null
  refreshBot(): Promise<void>
  controlBot(action: 'play' | 'pause' | 'stop' | 'next' | 'previous'): Promise<void>
  setBotVolume(volume: number): Promise<void>
  seekBot(position: number): Promise<void>
  selectBotTrack(trackId: number): Promise<void>
  removeBotSong(trackId: number): Promise<void>
}

/** Works the music bot whose details are shown. */
export const musicBots: Subject<MusicBotsStore> = {
  tabChosen: () => ({ botInfo: null }),
  tabRead: () => ({ botInfo: null }),

  store(_, get) {
    async function work(request: (ask: AskTab, botId: string) => Promise<BotInfo | null>) {
      const botId = get().botInfo?.id
      if (!botId) return
      const tab = get().shownTab()
      const botInfo = await request(tab.ask, botId)
      // By now people may look at something else.
      if (botInfo && get().botInfo?.id === botId && get().selectedNodeId === botId) tab.show({ botInfo })
    }

    return {
      botInfo: null,
      refreshBot: () => work((ask, botId) => ask('musicBots.refresh', botId)),
      controlBot: (action) => work((ask, botId) => ask('musicBots.control', { botId, action })),
      setBotVolume: (volume) => work((ask, botId) => ask('musicBots.setVolume', { botId, volume })),
      seekBot: (position) => work((ask, botId) => ask('musicBots.seek', { botId, position })),
      selectBotTrack: (trackId) => work((ask, botId) => ask('musicBots.selectTrack', { botId, trackId })),
      removeBotSong: (trackId) => work((ask, botId) => ask('musicBots.removeSong', { botId, trackId })),
    }
  },
}

/** Some servers list music bots as ordinary clients: then only the nickname tells. */
export function looksLikeMusicBot(node: TreeNode | null): boolean {
  if (node?.type !== 'user') return node?.type === 'bot'
  return /quorv bot|music bot|duradaro|(?<![a-z])bot(?![a-z])/.test(treeClientNickname(node).toLowerCase())
}

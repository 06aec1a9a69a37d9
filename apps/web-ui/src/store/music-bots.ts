import type { BotInfo } from '@brondal/shared/records/music-bots.ts'
import type { TreeNode } from '@brondal/shared/records/tree-info.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { treeClientNickname } from '../channel-tree/walk.ts'
import type { BotActions, GetClientState, SetClientState, TreeActions } from './state.ts'

/** Works the music bot whose details are shown. */
export function createMusicBots(
  set: SetClientState,
  get: GetClientState,
): BotActions & Pick<TreeActions, 'refreshBot'> {
  async function ask(request: (botId: string) => Promise<BotInfo | null>) {
    const botId = get().botInfo?.id
    if (!botId) return
    const botInfo = await request(botId)
    // By now people may look at something else.
    if (botInfo && get().botInfo?.id === botId && get().selectedNodeId === botId) set({ botInfo })
  }

  return {
    refreshBot: () => ask((botId) => brondalInvoke('musicBots.refresh', botId)),
    controlBot: (action) => ask((botId) => brondalInvoke('musicBots.control', { botId, action })),
    setBotVolume: (volume) => ask((botId) => brondalInvoke('musicBots.setVolume', { botId, volume })),
    seekBot: (position) => ask((botId) => brondalInvoke('musicBots.seek', { botId, position })),
    selectBotTrack: (trackId) => ask((botId) => brondalInvoke('musicBots.selectTrack', { botId, trackId })),
    removeBotSong: (trackId) => ask((botId) => brondalInvoke('musicBots.removeSong', { botId, trackId })),
  }
}

/** Some servers list music bots as ordinary clients: then only the nickname tells. */
export function looksLikeMusicBot(node: TreeNode | null): boolean {
  if (node?.type !== 'user') return node?.type === 'bot'
  return /quorv bot|music bot|duradaro|(?<![a-z])bot(?![a-z])/.test(treeClientNickname(node).toLowerCase())
}

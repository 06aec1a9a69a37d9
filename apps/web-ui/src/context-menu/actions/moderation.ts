import { t } from '../../i18n/language.ts'
import type { BanRequest } from '../../moderation/BanClientDialog.tsx'
import type { KickRequest } from '../../moderation/KickReasonDialog.tsx'
import { clientIdOf, treeClientNickname, treeClientUniqueId } from '../../store/walk-tree.ts'
import type { ActionCall, ContextAction } from './action.ts'

/** Kicks and bans only open their dialog here, which asks for the reason. */
export const moderationActions: Record<string, ContextAction> = {
  'user.talkPowerGrant': { run: (call) => setTalker(call, true) },
  'user.talkPowerRevoke': { run: (call) => setTalker(call, false) },
  'user.kickChannel': { opens: 'kickRequest', run: (call) => whomToKick(call, 4) },
  'user.kickServer': { opens: 'kickRequest', run: (call) => whomToKick(call, 5) },
  'user.ban': { opens: 'banRequest', alsoOffline: true, run: whomToBan },
  'user.unban': { needs: 'connection.deleteBan', alsoOffline: true, run: unban },
}

async function setTalker({ node, tab }: ActionCall, enabled: boolean) {
  const clientId = clientIdOf(node)
  if (clientId) await tab.ask('connection.setClientTalker', { clientId, enabled })
}

function whomToKick({ node }: ActionCall, reasonId: 4 | 5): KickRequest {
  const clientId = clientIdOf(node)
  if (!clientId) throw new Error(t('moderation.kickNeedsId'))
  const uniqueId = treeClientUniqueId(node) ?? undefined
  return { clientId, uniqueId, nickname: treeClientNickname(node), reasonId }
}

function whomToBan({ node }: ActionCall): BanRequest {
  const isOffline = node.flags?.includes('offline') || node.meta?.offline
  // The client id of somebody who has left may belong to another by now.
  const clientId = (!isOffline && clientIdOf(node)) || undefined
  const uniqueId = treeClientUniqueId(node) ?? undefined
  if (!clientId && !uniqueId) throw new Error(t('moderation.banNeedsClient'))
  return { clientId, uniqueId, nickname: treeClientNickname(node) }
}

async function unban({ node, tab, say }: ActionCall) {
  const uniqueId = treeClientUniqueId(node)
  if (!uniqueId) throw new Error(t('moderation.unbanNeedsId'))
  const nickname = treeClientNickname(node)
  const bans = (await tab.ask('connection.listBans')).filter(({ uid }) => uid?.trim() === uniqueId)
  for (const { banId } of bans) await tab.ask('connection.deleteBan', { banId })
  const count = bans.length
  const result =
    count === 0 ? 'moderation.notBanned' : count === 1 ? 'moderation.unbanned' : 'moderation.unbannedSeveral'
  say(t(result, { nickname, count }))
}

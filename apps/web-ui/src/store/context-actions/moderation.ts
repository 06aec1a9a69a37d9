import { brondalInvoke } from '../../bridge/brondal.ts'
import { clientIdOf, treeClientNickname, treeClientUniqueId } from '../../channel-tree/walk.ts'
import type { ActionCall, ContextAction } from './action.ts'

/** Kicks and bans only open their dialog here, which asks for the reason. */
export const moderationActions: Record<string, ContextAction> = {
  'user.talkPowerGrant': { run: (call) => setTalker(call, true) },
  'user.talkPowerRevoke': { run: (call) => setTalker(call, false) },
  'user.kickChannel': { inMainWindow: true, run: (call) => askForKick(call, 4) },
  'user.kickServer': { inMainWindow: true, run: (call) => askForKick(call, 5) },
  'user.ban': { inMainWindow: true, run: askForBan },
  'user.unban': { needs: 'connection.deleteBan', run: unban },
}

async function setTalker({ node }: ActionCall, enabled: boolean) {
  const clientId = clientIdOf(node)
  if (clientId) await brondalInvoke('connection.setClientTalker', { clientId, enabled })
}

function askForKick({ node, get, set }: ActionCall, reasonId: 4 | 5) {
  const clientId = clientIdOf(node)
  if (!clientId) throw new Error('Kick fehlgeschlagen: Client-ID unbekannt.')
  const connectionId = get().activeConnectionId
  set({ kickRequest: { clientId, nickname: treeClientNickname(node), reasonId, connectionId } })
}

function askForBan({ node, get, set }: ActionCall) {
  const isOffline = node.flags?.includes('offline') || node.meta?.offline
  // The client id of somebody who has left may belong to another by now.
  const clientId = (!isOffline && clientIdOf(node)) || undefined
  const uniqueId = treeClientUniqueId(node) ?? undefined
  if (!clientId && !uniqueId) throw new Error('Ban fehlgeschlagen: Client-ID oder Unique ID unbekannt.')
  const connectionId = get().activeConnectionId
  set({ banRequest: { clientId, uniqueId, nickname: treeClientNickname(node), connectionId } })
}

async function unban({ node, get, onThisTab }: ActionCall) {
  const uniqueId = treeClientUniqueId(node)
  if (!uniqueId) throw new Error('Entbannen fehlgeschlagen: Unique ID unbekannt.')
  const nickname = treeClientNickname(node)
  const bans = (await onThisTab(brondalInvoke('connection.listBans'))).filter(
    ({ uid }) => uid?.trim() === uniqueId,
  )
  for (const { banId } of bans) await onThisTab(brondalInvoke('connection.deleteBan', { banId }))
  const result =
    bans.length === 0
      ? ' ist nicht gebannt'
      : bans.length === 1
        ? ' entbannt'
        : `: ${bans.length} Bans entfernt`
  get().pushLocalEvent(nickname + result)
}

/*
 * Carries out a chosen menu entry on the tree as it is now, not as it was when the menu opened.
 * The action is looked up, checked for being offered, perhaps handed to the main window, and
 * otherwise run with a refreshed node. The tab is taken before anything is awaited, so messages
 * stay with the server where the entry was chosen. Errors thrown on the way end up in that tab's
 * event log.
 */
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { errorText } from '@brondal/shared/errors/error-text.ts'
import { t } from '../i18n/language.ts'
import { handToMainWindow } from '../store/hand-over.ts'
import type { Subject } from '../store/subject.ts'
import {
  clientIdOf,
  findPerson,
  isClientTreeNode,
  treeClientNickname,
  treeClientUniqueId,
} from '../store/walk-tree.ts'
import { NotAvailable } from './actions/action.ts'
import { findContextAction, isContextActionOffered } from './actions/table.ts'

type ContextMenuStore = {
  /** Carries out one entry of a context menu. */
  handleContextAction(actionId: string, node: TreeNode): Promise<void>
}

export const contextMenu: Subject<ContextMenuStore> = {
  store: (set, get) => ({
    async handleContextAction(actionId, node) {
      const tab = get().shownTab()
      const say = (text: string) => get().pushLocalEvent(text, 'info', tab)
      const found = findContextAction(actionId)
      try {
        if (!found && /^(?:user|bot)\./.test(actionId)) throw new NotAvailable(t('contextAction.client'))
        if (!found || !isContextActionOffered(actionId, get())) return
        const { action, argument } = found
        const { opens, inMainWindow, alsoOffline } = action
        if ((opens || inMainWindow) && handToMainWindow(get, 'handleContextAction', actionId, node)) return
        const current = asOfNow(node, get().tree)
        // Somebody who was offline when the menu opened comes back as the same node and passes.
        // Only those who left since then are refused.
        if (current !== node && isOffline(current) && !alsoOffline)
          throw new Error(t('moderation.clientGone', { name: treeClientNickname(node) }))
        const target = await action.run({ node: current, argument, tab, say, set, get })
        // Running may take a while, so the dialog opens only if its tab is still shown.
        if (opens && tab.isShown()) get().openDialog(opens, target ?? true)
      } catch (error) {
        get().pushLocalEvent(errorText(error), error instanceof NotAvailable ? 'warn' : 'error', tab)
      }
    },
  }),
}

const isOffline = ({ flags }: TreeNode) => flags?.includes('offline') ?? false

/** People leave and come back while their menu is open, and servers give their client ids to the next one. */
function asOfNow(node: TreeNode, tree: TreeNode[]): TreeNode {
  const uniqueId = treeClientUniqueId(node)
  if (!isClientTreeNode(node) || isOffline(node) || !uniqueId) return node
  // The offline copy keeps the unique id, by which an action can still reach the person.
  return findPerson(tree, { clientId: clientIdOf(node), uniqueId }) ?? { ...node, flags: ['offline'] }
}

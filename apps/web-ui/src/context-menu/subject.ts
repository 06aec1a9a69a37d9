import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { errorText } from '@brondal/shared/errors/error-text.ts'
import { t } from '../i18n/language.ts'
import { handToMainWindow } from '../store/hand-over.ts'
import type { Subject } from '../store/subject.ts'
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
        const { opens, inMainWindow } = action
        if ((opens || inMainWindow) && handToMainWindow(get, 'handleContextAction', actionId, node)) return
        const target = await action.run({ node, argument, tab, say, set, get })
        if (opens && tab.isShown()) get().openDialog(opens, target ?? true)
      } catch (error) {
        get().pushLocalEvent(errorText(error), error instanceof NotAvailable ? 'warn' : 'error', tab)
      }
    },
  }),
}

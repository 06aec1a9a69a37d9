import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import type { RequestChannel } from '@brondal/shared/messages/index.ts'
import { t } from '../../i18n/language.ts'
import type { ServerTab } from '../../store/server-tab.ts'
import type { GetClientState, SetClientState } from '../../store/subject.ts'
import { clientIdOf } from '../../store/walk-tree.ts'
import { copyText } from '../../text-input/copy-text.ts'
import { showCopyFallback } from '../../text-input/tab-prompt.ts'

/** One entry of the menus of the channel tree and the chat. */
export type ContextAction = {
  /** The request by which a window knows that the feature exists. */
  needs?: RequestChannel
  /** The dialog that it opens, by its field of the store. Only the main window has dialogs. */
  opens?: string
  /** Shows something else that the main window alone has. */
  inMainWindow?: boolean
  /** Can be done about somebody who has left, too. */
  alsoOffline?: boolean
  /** Answers what the dialog is to be about. */
  run(call: ActionCall): unknown
}

export type ActionCall = {
  node: TreeNode
  /** What stands behind the point of an action's id that has one, such as a group's id. */
  argument: string
  /** The tab whose menu it was. What is asked goes to this one, wherever people are by then. */
  tab: ServerTab
  /** Tells people what came of it. */
  say(text: string): void
  set: SetClientState
  get: GetClientState
}

/** Ends an action that lacks what it needs. People read which one it was. */
export class NotAvailable extends Error {
  constructor(label: string) {
    super(t('contextAction.notAvailable', { label }))
  }
}

export function clientIdOr(node: TreeNode, label: string): number {
  const clientId = clientIdOf(node)
  if (clientId === null) throw new NotAvailable(label)
  return clientId
}

/** Where the clipboard refuses, people can copy the text by hand. */
export async function copy(text: string, label: string): Promise<void> {
  if (!(await copyText(text))) showCopyFallback(t('contextAction.copy', { label }), text)
}

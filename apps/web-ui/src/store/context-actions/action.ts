import type { RequestChannel } from '@brondal/shared/messages/index.ts'
import type { TreeNode } from '@brondal/shared/records/tree-info.ts'
import { clientIdOf } from '../../channel-tree/walk.ts'
import { copyText } from '../../text-input/copy-text.ts'
import { showCopyFallback } from '../prompts.ts'
import type { GetClientState, SetClientState } from '../state.ts'

/** One entry of the menus of the channel tree and the chat. */
export type ContextAction = {
  /** The request by which a window knows that the feature exists. */
  needs?: RequestChannel
  /** Shows something that the main window alone has. */
  inMainWindow?: boolean
  run(call: ActionCall): void | Promise<void>
}

export type ActionCall = {
  node: TreeNode
  /** What stands behind the point of an action's id that has one, such as a group's id. */
  argument: string
  set: SetClientState
  get: GetClientState
  /** Waits for an answer, and ends the action when another tab is active by then. */
  onThisTab<Answer>(answer: Promise<Answer>): Promise<Answer>
}

/** Ends an action that lacks what it needs. People read which one it was. */
export class NotAvailable extends Error {
  constructor(label: string) {
    super(`${label}: noch nicht verfügbar`)
  }
}

export function clientIdOr(node: TreeNode, label: string): number {
  const clientId = clientIdOf(node)
  if (clientId === null) throw new NotAvailable(label)
  return clientId
}

/** Where the clipboard refuses, people can copy the text by hand. */
export async function copy(text: string, label: string): Promise<void> {
  if (!(await copyText(text))) showCopyFallback(`${label} (kopieren):`, text)
}

export const activeConnection = (get: GetClientState) => ({
  connectionId: get().activeConnectionId ?? undefined,
})

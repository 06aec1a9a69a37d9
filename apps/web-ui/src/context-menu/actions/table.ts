import { isServed } from '../../bridge/brondal.ts'
import type { DialogStore } from '../../store/dialogs.ts'
import type { ContextAction } from './action.ts'
import { channelActions } from './channel.ts'
import { clientActions } from './client.ts'
import { contactActions } from './contacts.ts'
import { groupActions } from './groups.ts'
import { moderationActions } from './moderation.ts'
import { serverActions } from './server.ts'
import { whisperActions } from './whisper.ts'

/** By the ids of the menu entries. An id that ends in a point is followed by what was chosen, such as a group's id. */
const ACTIONS: Record<string, ContextAction> = {
  ...serverActions,
  ...channelActions,
  ...clientActions,
  ...moderationActions,
  ...groupActions,
  ...contactActions,
  ...whisperActions,
}

export function findContextAction(actionId: string): { action: ContextAction; argument: string } | undefined {
  // Music bots are clients, and are treated as such.
  const id = actionId.replace(/^bot\./, 'user.')
  if (Object.hasOwn(ACTIONS, id)) return { action: ACTIONS[id]!, argument: '' }
  const start = id.slice(0, id.lastIndexOf('.') + 1)
  return Object.hasOwn(ACTIONS, start)
    ? { action: ACTIONS[start]!, argument: id.slice(start.length) }
    : undefined
}

/** Whether the feature behind a menu entry exists: its request and its dialog, as far as it has them. */
export function isContextActionOffered(
  actionId: string,
  { isDialogOffered }: Pick<DialogStore, 'isDialogOffered'>,
): boolean {
  const { action } = findContextAction(actionId) ?? {}
  if (!action) return false
  return (!action.needs || isServed(action.needs)) && (!action.opens || isDialogOffered(action.opens))
}

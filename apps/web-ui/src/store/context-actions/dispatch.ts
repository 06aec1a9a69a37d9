import { errorText } from '@brondal/shared/errors/error-text.ts'
import { handToMainWindow } from '../main-window.ts'
import type { GetClientState, ModerationActions, SetClientState } from '../state.ts'
import { NotAvailable } from './action.ts'
import { findContextAction, isContextActionOffered } from './table.ts'

/** Thrown when people have gone to another tab, where the action would hit a stranger. */
class TabLeft extends Error {}

export const createContextActions = (
  set: SetClientState,
  get: GetClientState,
): Pick<ModerationActions, 'handleContextAction'> => ({
  async handleContextAction(actionId, node) {
    const connectionId = get().activeConnectionId
    async function onThisTab<Answer>(waiting: Promise<Answer>): Promise<Answer> {
      const answer = await waiting
      if (get().activeConnectionId !== connectionId) throw new TabLeft()
      return answer
    }

    const found = findContextAction(actionId)
    try {
      if (!found && /^(?:user|bot)\./.test(actionId)) throw new NotAvailable('Client-Aktion')
      if (!found || !isContextActionOffered(actionId)) return
      const { action, argument } = found
      if (action.inMainWindow && handToMainWindow(get, 'handleContextAction', actionId, node)) return
      await action.run({ node, argument, set, get, onThisTab })
    } catch (error) {
      if (error instanceof TabLeft) return
      get().pushLocalEvent(errorText(error), error instanceof NotAvailable ? 'warn' : 'error')
    }
  },
})

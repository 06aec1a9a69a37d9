import { ownClientId } from '../clients/own-client.ts'
import type { SessionCore } from '../core.ts'
import { keptForTab } from '../kept.ts'
import type { SessionModel } from '../model/model.ts'

const lastTold = keptForTab(() => ({ isTalking: false }))

export const isOwnTalking = (model: SessionModel) =>
  !!model.clientVisualState.get(ownClientId(model))?.talking

/** The tab follows the own lamp. */
export function emitOwnTalkingIfChanged(session: SessionCore): void {
  const last = lastTold(session)
  const isTalking = isOwnTalking(session.model)
  if (isTalking === last.isTalking) return
  last.isTalking = isTalking
  session.tab.ownTalkingChanged.tell(isTalking)
}

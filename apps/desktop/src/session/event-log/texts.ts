import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { t } from '../../i18n/app-locale.ts'
import { ViewReasonId } from '../../protocol/values.ts'

/** What a line can tell about a movement. What is not known is empty. */
export type Movement = {
  reasonId: number
  name: string
  from: string
  to: string
  invoker: string
  /** The reason that somebody typed, in brackets after a blank. */
  msgSuffix: string
}

const { UserAction, Moved, Timeout, ChannelKick, ServerKick, Ban, ServerLeft } = ViewReasonId

/** The text for each reason, and the one that also names who did it. */
type Texts = Record<number, [plain: TextKey, byInvoker?: TextKey]>

const LEAVES: Texts = {
  [ServerLeft]: ['log.clientLeft'],
  [Timeout]: ['log.clientTimedOut'],
  [ServerKick]: ['log.clientKickedServer', 'log.clientKickedServerBy'],
  [Ban]: ['log.clientBanned', 'log.clientBannedBy'],
  [ChannelKick]: ['log.clientKickedChannel', 'log.clientKickedChannelBy'],
}

const MOVES: Texts = {
  [UserAction]: ['log.clientSwitched'],
  [Moved]: ['log.clientMoved', 'log.clientMovedBy'],
  [ChannelKick]: ['log.clientKickedBetween', 'log.clientKickedBetweenBy'],
}

/** Undefined for a reason that is no news. */
export const leaveLine = (movement: Movement) => lineFrom(LEAVES, { ...movement, from: movement.from || '?' })
export const moveLine = (movement: Movement) => lineFrom(MOVES, movement)

function lineFrom(texts: Texts, { reasonId, ...values }: Movement): string | undefined {
  const [plain, byInvoker] = texts[reasonId] ?? []
  const key = (values.invoker && byInvoker) || plain
  return key && t(key, values)
}

/** Somebody comes into view: from outside the server, or from a channel that we do not see. */
export function appearanceLine(movement: Movement, isOwnChannel: boolean): string {
  const { reasonId, from, to: channel, invoker } = movement
  const to = t(isOwnChannel ? 'log.ownChannelLabel' : 'log.channelLabel', { channel })
  if (reasonId === ChannelKick && invoker) {
    return t(from ? 'log.clientAppearedKickedFrom' : 'log.clientAppearedKicked', { ...movement, to })
  }
  return t(from ? 'log.clientAppearedFrom' : 'log.clientConnected', { ...movement, to })
}

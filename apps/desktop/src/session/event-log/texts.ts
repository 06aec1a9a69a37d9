import type { EventKind } from '@brondal/shared/event-log/records.ts'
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

/** A line about a movement, and what people can choose to be told of with it. */
export type MovementLine = { text: string; kind?: EventKind }

const { UserAction, Moved, Timeout, ChannelKick, ServerKick, Ban, ServerLeft } = ViewReasonId

/** The text for each reason, and the one that also names who did it. */
type Texts = Record<number, { plain: TextKey; byInvoker?: TextKey; kind?: EventKind }>

const LEAVES: Texts = {
  [ServerLeft]: { plain: 'log.clientLeft' },
  [Timeout]: { plain: 'log.clientTimedOut', kind: 'disconnect' },
  [ServerKick]: {
    plain: 'log.clientKickedServer',
    byInvoker: 'log.clientKickedServerBy',
    kind: 'moved-kicked',
  },
  [Ban]: { plain: 'log.clientBanned', byInvoker: 'log.clientBannedBy', kind: 'moved-kicked' },
  [ChannelKick]: {
    plain: 'log.clientKickedChannel',
    byInvoker: 'log.clientKickedChannelBy',
    kind: 'moved-kicked',
  },
}

const MOVES: Texts = {
  [UserAction]: { plain: 'log.clientSwitched' },
  [Moved]: { plain: 'log.clientMoved', byInvoker: 'log.clientMovedBy', kind: 'moved-kicked' },
  [ChannelKick]: {
    plain: 'log.clientKickedBetween',
    byInvoker: 'log.clientKickedBetweenBy',
    kind: 'moved-kicked',
  },
}

/** Undefined for a reason that is no news. */
export const leaveLine = (movement: Movement) => lineFrom(LEAVES, { ...movement, from: movement.from || '?' })

export function moveLine(movement: Movement, isOwnChannel: boolean): MovementLine | undefined {
  const line = lineFrom(MOVES, movement)
  return line && { kind: isOwnChannel ? 'view-enter-channel' : undefined, ...line }
}

function lineFrom(texts: Texts, { reasonId, ...values }: Movement): MovementLine | undefined {
  const found = texts[reasonId]
  if (!found) return undefined
  const { plain, byInvoker, ...kind } = found
  return { text: t((values.invoker && byInvoker) || plain, values), ...kind }
}

/** Somebody comes into view: from outside the server, or from a channel that we do not see. */
export function appearanceLine(movement: Movement, isOwnChannel: boolean): MovementLine {
  const { reasonId, from, to: channel, invoker } = movement
  const to = t(isOwnChannel ? 'log.ownChannelLabel' : 'log.channelLabel', { channel })
  if (reasonId === ChannelKick && invoker) {
    const key = from ? 'log.clientAppearedKickedFrom' : 'log.clientAppearedKicked'
    return { text: t(key, { ...movement, to }), kind: 'moved-kicked' }
  }
  const text = t(from ? 'log.clientAppearedFrom' : 'log.clientConnected', { ...movement, to })
  return { text, kind: isOwnChannel ? 'view-enter-channel' : 'view-enter' }
}

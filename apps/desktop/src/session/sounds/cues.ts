/*
 * Turns rows from the server about clients, channels and groups into sound keys and hands them to
 * emitSound, which decides whether they may be heard. The functions for enter, leave and move
 * compare the row with clientMap, so they have to run before the row is applied there; afterwards
 * a newcomer would look already present and a mover would seem to have left the channel it
 * entered. An own move opens a quiet time, kept per connection, that silences enters, leaves and
 * channel edits.
 */
import type { SoundEventKey } from '@brondal/shared/sound-packs/event-keys.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseBigIntId, parseInteger, parseOptionalChannelId, ViewReasonId } from '../../protocol/values.ts'
import { isSelfInvoker, ownClientId } from '../clients/own-client.ts'
import { isSomebodyElse, shouldShowClient } from '../clients/types.ts'
import { keptForConnection } from '../kept.ts'
import type { SessionModel } from '../model/model.ts'
import type { Session } from '../session.ts'
import { joinsBulkMove } from './bulk-move.ts'
import { emitSound } from './emit.ts'
import { moveCue } from './move-cue.ts'

const { UserAction, Timeout, ChannelKick, ServerKick, Ban, ServerLeft } = ViewReasonId
const OWN_SWITCH_QUIET_MS = 1_500

/**
 * UserAction has no entry here, so somebody who merely drops out of view makes no sound.
 */
const LEAVE_CUES = new Map<number, SoundEventKey>([
  [ServerLeft, 'user.left.disconnect'],
  [ServerKick, 'user.left.kicked.server'],
  [ChannelKick, 'user.left.kicked.channel'],
  [Ban, 'user.left.banned'],
  [Timeout, 'user.left.timeout'],
])

/**
 * Starting at 0 means that nothing is quiet before the first own switch.
 */
const ownSwitchOf = keptForConnection(() => ({ quietUntil: 0 }))

/** Other people's enter and leave cues stay silent until this time after an own channel switch. */
export function setSelfChannelSwitchUntil(session: Session, time: number): void {
  ownSwitchOf(session).quietUntil = time
}

/** After an own switch the server announces the people of both channels again. */
const isQuiet = (session: Session) => performance.now() < ownSwitchOf(session).quietUntil

/**
 * Before the own channel is known it is null, and then no channel counts as ours.
 */
const isOwnChannel = ({ ownChannelId }: SessionModel, channelId: bigint | undefined) =>
  ownChannelId !== null && channelId === ownChannelId

export function playClientEnterSounds(session: Session, row: NotifyRow): void {
  const { model } = session
  const channelId = parseBigIntId(row.ctid ?? row.cid)
  if (isQuiet(session) || !isSomebodyElse(model, row) || !isOwnChannel(model, channelId)) return
  // Servers show people again who never left, for example after an own move.
  if (model.clientMap.get(parseInteger(row.clid, 0))?.channelID === channelId) return
  // A row without a reason gets -1, which matches neither cue below.
  const reasonId = parseInteger(row.reasonid, -1)
  // A cfid of 0 marks somebody who was in no channel before. With cfid 2 and UserAction, the
  // person was already on the server and stays silent.
  const isNewOnServer = parseBigIntId(row.cfid) === 0n
  if (reasonId === UserAction && isNewOnServer) emitSound(session, 'user.joined.connect')
  if (reasonId === ChannelKick) emitSound(session, 'user.joined.kicked')
}

export function playClientLeaveSounds(session: Session, row: NotifyRow): void {
  const { model } = session
  if (!isSomebodyElse(model, row)) return
  const reasonId = parseInteger(row.reasonid, -1)
  // This comes before the channel and quiet checks, so an own ban is heard wherever the person
  // was. In our channel the leave cue follows it.
  if (reasonId === Ban && isSelfInvoker(model, row)) emitSound(session, 'user.banned')
  // Some rows, such as those of a timeout, may lack cfid; the channel that clientMap still holds
  // stands in for it.
  const channelLeft =
    parseOptionalChannelId(row.cfid) ?? model.clientMap.get(parseInteger(row.clid, 0))?.channelID
  const cue = LEAVE_CUES.get(reasonId)
  if (cue && isOwnChannel(model, channelLeft) && !isQuiet(session)) emitSound(session, cue)
}

export function playClientMovedSounds(session: Session, row: NotifyRow): void {
  const { model } = session
  const clientId = parseInteger(row.clid, 0)
  const client = model.clientMap.get(clientId)
  const selfMoved = clientId === ownClientId(model)
  if (model.state !== 'connected') return
  if (!selfMoved && !shouldShowClient(model, clientId, client?.type ?? 0)) return
  // The move cue below does not ask isQuiet, so the own switch itself is still heard.
  if (selfMoved) setSelfChannelSwitchUntil(session, performance.now() + OWN_SWITCH_QUIET_MS)
  const move = {
    reasonId: parseInteger(row.reasonid, UserAction),
    selfMoved,
    toOwn: isOwnChannel(model, parseBigIntId(row.ctid)),
    fromOwn: isOwnChannel(model, client?.channelID),
  }
  const cue = moveCue(move)
  // joinsBulkMove is asked first, even for a move without a cue, so that it learns of each move
  // that gets this far.
  if (!joinsBulkMove(session, move) && cue) emitSound(session, cue)
}

export function playChannelEditedSound(session: Session, row: NotifyRow): void {
  const { model } = session
  // An edit that names no invoker reads as 0 and stays silent.
  const isByAnother = parseInteger(row.invokerid, 0) > 0 && !isSelfInvoker(model, row)
  if (isQuiet(session) || !isByAnother || !isOwnChannel(model, parseBigIntId(row.cid))) return
  if (hasAudibleChannelEditProps(row)) emitSound(session, 'channel.edited')
}

export function playServerEditedSound(session: Session, row: NotifyRow): void {
  emitSound(session, isSelfInvoker(session.model, row) ? 'server.edited.self' : 'server.edited')
}

/** The cue for what people have done themselves. */
export const playOwnAction = (key: SoundEventKey) => (session: Session, row: NotifyRow) => {
  if (isSelfInvoker(session.model, row)) emitSound(session, key)
}

/** The cue for what somebody has done with the own client. */
export const playOwnGroupChange = (key: SoundEventKey) => (session: Session, row: NotifyRow) => {
  const clientId = parseInteger(row.clid, 0)
  // A row without clid reads as 0 and must not pass for the own client.
  if (clientId > 0 && clientId === ownClientId(session.model)) emitSound(session, key)
}

/** What changes with everybody who comes and goes is no edit that people should hear. */
const CHANNEL_EDIT_SOUND_IGNORE_KEYS = [
  'cid',
  'invokerid',
  'invokername',
  'invokeruid',
  'reasonid',
  'total_clients',
  'total_clients_family',
  'channel_flag_are_subscribed',
  'seconds_empty',
]

function hasAudibleChannelEditProps(row: NotifyRow): boolean {
  // One key outside the list is enough: total_clients alone is silent, but together with
  // channel_topic it is heard.
  return Object.keys(row).some((key) => !CHANNEL_EDIT_SOUND_IGNORE_KEYS.includes(key))
}

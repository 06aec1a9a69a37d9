import type { SoundEventKey } from '@brondal/shared/sound-packs/event-keys.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseBigIntId, parseInteger, parseOptionalChannelId, ViewReasonId } from '../../protocol/values.ts'
import type { SessionCore, SessionPart } from '../core.ts'
import { moveCue } from './move-cue.ts'

const { UserAction, Timeout, ChannelKick, ServerKick, Ban, ServerLeft } = ViewReasonId
const DISCONNECT_SOUND_GAP_MS = 900
const OWN_SWITCH_QUIET_MS = 1_500

const LEAVE_CUES = new Map<number, SoundEventKey>([
  [ServerLeft, 'user.left.disconnect'],
  [ServerKick, 'user.left.kicked.server'],
  [ChannelKick, 'user.left.kicked.channel'],
  [Ban, 'user.left.banned'],
  [Timeout, 'user.left.timeout'],
])

/** What people hear of the server's news. The pages play each cue with the sound pack in use. */
export function createSoundCues({ model, broadcast, service }: SessionCore) {
  let areProtocolSoundsAllowed = false
  let lastDisconnectSoundAt = 0
  let selfChannelSwitchUntil = 0

  const isConnected = () => model.state === 'connected'
  /** After an own switch the server announces the people of both channels again. */
  const isQuiet = () => Date.now() < selfChannelSwitchUntil
  const isOwnChannel = (channelId: bigint | undefined) =>
    model.ownChannelId !== null && channelId === model.ownChannelId

  function playOwnAction(key: SoundEventKey, row: NotifyRow): void {
    if (service.isSelfInvoker(row)) service.emitSound(key)
  }

  function playOwnGroupChange(key: SoundEventKey, row: NotifyRow): void {
    const clientId = parseInteger(row.clid, 0)
    if (clientId > 0 && clientId === service.ownClientId()) service.emitSound(key)
  }

  return {
    emitSound(key, { force = false } = {}) {
      const isDue = isConnected() && areProtocolSoundsAllowed
      if (isDue || force) broadcast('connection.soundTriggered', { key })
    },
    allowProtocolSounds(allowed) {
      areProtocolSoundsAllowed = allowed
    },
    setSelfChannelSwitchUntil(time) {
      selfChannelSwitchUntil = time
    },

    emitDisconnectSound(key) {
      lastDisconnectSoundAt = Date.now()
      service.emitSound(key, { force: true })
    },
    emitGenericDisconnectSoundIfNeeded() {
      if (Date.now() - lastDisconnectSoundAt < DISCONNECT_SOUND_GAP_MS) return
      service.emitDisconnectSound('connection.disconnected')
    },

    playClientEnterSounds(row, skipEnterSound) {
      if (skipEnterSound || isQuiet() || !service.isSomebodyElse(row)) return
      if (!isOwnChannel(parseBigIntId(row.ctid ?? row.cid))) return
      const reasonId = parseInteger(row.reasonid, -1)
      const isNewOnServer = parseBigIntId(row.cfid) === 0n
      if (reasonId === UserAction && isNewOnServer) service.emitSound('user.joined.connect')
      if (reasonId === ChannelKick) service.emitSound('user.joined.kicked')
    },

    playClientLeaveSounds(row) {
      const clientId = parseInteger(row.clid, 0)
      if (clientId > 0 && clientId === service.ownClientId()) {
        service.handleSelfServerLeave(row)
        return
      }
      if (!service.isSomebodyElse(row)) return
      const reasonId = parseInteger(row.reasonid, -1)
      if (reasonId === Ban) playOwnAction('user.banned', row)
      const channelLeft = parseOptionalChannelId(row.cfid) ?? model.clientMap.get(clientId)?.channelID
      const cue = LEAVE_CUES.get(reasonId)
      if (cue && isOwnChannel(channelLeft) && !isQuiet()) service.emitSound(cue)
    },

    playClientMovedSounds({ clientId, channelFrom, channelTo, reasonId, isSelf }) {
      const type = model.clientMap.get(clientId)?.type ?? 0
      if (!isConnected() || (!isSelf && !service.shouldShowClient(clientId, type))) return
      if (isSelf) selfChannelSwitchUntil = Date.now() + OWN_SWITCH_QUIET_MS
      const move = {
        reasonId,
        selfMoved: isSelf,
        toOwn: isOwnChannel(channelTo),
        fromOwn: isOwnChannel(channelFrom ?? undefined),
      }
      const cue = moveCue(move)
      if (service.isBulkMoveSoundSuppressed()) service.noteBulkMove(move)
      else if (cue) service.emitSound(cue)
    },

    playChannelEditedSound(row) {
      const isByAnother = parseInteger(row.invokerid, 0) > 0 && !service.isSelfInvoker(row)
      if (isQuiet() || !isByAnother || !isOwnChannel(parseBigIntId(row.cid))) return
      if (hasAudibleChannelEditProps(row)) service.emitSound('channel.edited')
    },
    playServerGroupSound: (row, kind) => playOwnGroupChange(`group.server.${kind}.self`, row),
    playChannelGroupChangedSound: (row) => playOwnGroupChange('group.channel.changed.self', row),

    playChannelCreatedSound: (row) => playOwnAction('channel.created', row),
    playChannelDeletedSound: (row) => playOwnAction('channel.deleted', row),
    playChannelMovedSound: (row) => playOwnAction('channel.moved', row),
    playServerEditedSound(row) {
      service.emitSound(service.isSelfInvoker(row) ? 'server.edited.self' : 'server.edited')
    },

    reset() {
      areProtocolSoundsAllowed = false
      lastDisconnectSoundAt = 0
    },
  } satisfies SessionPart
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
  return Object.keys(row).some((key) => !CHANNEL_EDIT_SOUND_IGNORE_KEYS.includes(key))
}

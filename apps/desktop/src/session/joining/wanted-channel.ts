import { asPartOfLine } from '@brondal/shared/chat/client-link.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import type { NativeProtocolClient } from '../../protocol/client.ts'
import { clientMoveCommand } from '../../protocol/commands.ts'
import { errorMessage } from '../../protocol/errors.ts'
import { hashPassword } from '../../protocol/passwords.ts'
import type { SessionCore } from '../core.ts'
import type { ChannelEntry, SessionModel } from '../model/model.ts'
import type { Session } from '../session.ts'
import { broadcastState } from '../state.ts'
import { silentElsewhere, wasMovedMeanwhile } from '../staying/own-move.ts'

/** To be called before anybody can hear people on a new connection. */
export function noteWhetherSettled(session: Session): void {
  const { model } = session
  const { defaultChannel, channelPassword } = model.lastConnectParams?.request ?? {}
  const wanted = findChannel(model.channelMap, defaultChannel)
  if (wanted && channelPassword) rememberChannelPassword(model, wanted.id, channelPassword)
  const isElsewhere = !!defaultChannel && (!wanted || wanted.id !== model.ownChannelId)
  model.isUnsettled = isElsewhere && !wasMovedMeanwhile(session)
}

/**
 * Where the channel stays shut that people have asked for, servers let them in elsewhere and do not say why. Asked once
 * more, they do.
 */
export async function enterWantedChannel(session: SessionCore, client: NativeProtocolClient): Promise<void> {
  const { model } = session
  const { request, channelName } = model.lastConnectParams ?? {}
  if (!model.isUnsettled || !request) return
  const refusal = await tryToEnter(
    session,
    request.defaultChannel,
    ({ id }) => clientMoveCommand(client, client.clientID(), id, hashPassword(request.channelPassword)),
    channelName,
  )
  if (model.client !== client) return
  if (refusal) goAstray(session, refusal)
  model.isUnsettled = false
  broadcastState(session)
}

/** Whoever does not get into the channel that they have named reads why. */
export async function enterNamedChannel(
  session: Session,
  name: string | undefined,
  enter: (channel: ChannelEntry) => Promise<unknown>,
): Promise<void> {
  const refusal = await tryToEnter(session, name, enter)
  if (refusal) warn(session, refusal)
}

/** So that people get into the channel again after a lost connection. */
export function rememberChannelPassword(model: SessionModel, channelId: bigint, password?: string): void {
  const last = model.lastConnectParams
  if (!last || !password) return
  const channelPasswords = new Map(last.channelPasswords).set(channelId, password)
  model.lastConnectParams = { ...last, channelPasswords }
}

/** Answers what people read when they stay outside. */
async function tryToEnter(
  { model }: Session,
  name: string | undefined,
  enter: (channel: ChannelEntry) => Promise<unknown>,
  shownName = name,
): Promise<string | undefined> {
  const wanted = findChannel(model.channelMap, name)
  if (!name || (wanted && wanted.id === model.client?.channelID())) return undefined
  try {
    if (!wanted) throw new Failure('channels.targetGone')
    await enter(wanted)
    return undefined
  } catch (error) {
    const channel = asPartOfLine(wanted?.name ?? shownName ?? name)
    return t('connection.notInChannel', { channel, reason: errorMessage(error) })
  }
}

/** Nobody hears people where they are now until they have read why, and open the microphone. */
export function goAstray(session: SessionCore, reason: string): void {
  warn(session, silentElsewhere(session, reason))
}

/** Others hear them where they are now, whatever they look at. */
function warn({ service, broadcast }: Session, text: string): void {
  service.pushEvent(text, 'warn')
  broadcast('voice.warned', { text })
}

/** A channel is named by "/" and its id, or by the names that lead to it. */
function findChannel(channels: SessionModel['channelMap'], text = ''): ChannelEntry | undefined {
  if (/^\/\d+$/.test(text)) return channels.get(BigInt(text.slice(1)))
  const named = (name: string, parent: bigint) =>
    channels.values().find((channel) => channel.name === name && channel.parentID === parent)
  return text
    .split('/')
    .filter(Boolean)
    .reduce<ChannelEntry | undefined>(
      (parent, name, depth) => (depth === 0 || parent ? named(name, parent?.id ?? 0n) : undefined),
      undefined,
    )
}

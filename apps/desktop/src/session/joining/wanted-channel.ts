import { asPartOfLine } from '@brondal/shared/chat/client-link.ts'
import { t } from '../../i18n/app-locale.ts'
import { Failure } from '../../i18n/failure.ts'
import type { NativeProtocolClient } from '../../protocol/client.ts'
import { clientMoveCommand } from '../../protocol/commands.ts'
import { errorMessage } from '../../protocol/errors.ts'
import { hashPassword } from '../../protocol/passwords.ts'
import type { ChannelEntry, SessionModel } from '../model/model.ts'
import type { Session } from '../session.ts'

/**
 * Where the channel stays shut that people have asked for, servers let them in elsewhere and do not say why. Asked once
 * more, they do.
 */
export async function enterWantedChannel(session: Session, client: NativeProtocolClient): Promise<void> {
  const { request, channelName } = session.model.lastConnectParams ?? {}
  await enterNamedChannel(
    session,
    request?.defaultChannel,
    ({ id }) => clientMoveCommand(client, client.clientID(), id, hashPassword(request?.channelPassword)),
    channelName,
  )
}

/** Whoever does not get into the channel that they have named reads why. */
export async function enterNamedChannel(
  { model, service, broadcast }: Session,
  name: string | undefined,
  enter: (channel: ChannelEntry) => Promise<unknown>,
  shownName?: string,
): Promise<void> {
  if (!name) return
  const wanted = findChannel(model.channelMap, name)
  if (wanted && wanted.id === model.client?.channelID()) return
  try {
    if (!wanted) throw new Failure('channels.targetGone')
    await enter(wanted)
  } catch (error) {
    const channel = asPartOfLine(wanted?.name ?? shownName ?? name)
    const text = t('connection.notInChannel', { channel, reason: errorMessage(error) })
    service.pushEvent(text, 'warn')
    // Others hear them where they are now, whatever they look at.
    broadcast('voice.warned', { text })
  }
}

/** A channel is named by "/" and its id, or by the names that lead to it. */
function findChannel(channels: SessionModel['channelMap'], text: string): ChannelEntry | undefined {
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

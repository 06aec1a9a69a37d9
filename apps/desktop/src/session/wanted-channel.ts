import { asPartOfLine } from '@brondal/shared/chat/client-link.ts'
import { t } from '../i18n/app-locale.ts'
import type { NativeProtocolClient } from '../protocol/client.ts'
import { clientMoveCommand } from '../protocol/commands.ts'
import { errorMessage } from '../protocol/errors.ts'
import { hashPassword } from '../protocol/passwords.ts'
import type { SessionCore } from './core.ts'
import { pushEvent } from './event-log/log.ts'
import type { ChannelEntry, SessionModel } from './model.ts'

/**
 * Where the channel stays shut that people have asked for, servers let them in elsewhere and do not say why. Asked once
 * more, they do.
 */
export async function enterWantedChannel(session: SessionCore, client: NativeProtocolClient): Promise<void> {
  const { channelMap, lastConnectParams } = session.model
  const { defaultChannel = '', channelPassword } = lastConnectParams?.request ?? {}
  const wanted = findChannel(channelMap, defaultChannel)
  if (!wanted || wanted.id === client.channelID()) return
  try {
    await clientMoveCommand(client, client.clientID(), wanted.id, hashPassword(channelPassword))
  } catch (error) {
    const text = { channel: asPartOfLine(wanted.name), reason: errorMessage(error) }
    pushEvent(session, t('connection.notInChannel', text), 'warn')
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

import type { NativeProtocolClient } from './client.ts'
import type { NotifyRow } from './rows.ts'

/** 1 a client, 2 a channel, 3 the whole server with target 0. */
type TextMessageTarget = 1 | 2 | 3

export function sendTextMessageCommand(
  client: Pick<NativeProtocolClient, 'execCommand'>,
  targetMode: TextMessageTarget,
  target: number | bigint,
  text: string,
): Promise<void> {
  const values = { targetmode: targetMode, target, msg: text }
  return client.execCommand('sendtextmessage', values)
}

export function clientMoveCommand(
  client: Pick<NativeProtocolClient, 'execCommand'>,
  clientId: number,
  channelId: bigint,
  channelPassword: string,
): Promise<void> {
  const values = { clid: clientId, cid: channelId, cpw: channelPassword || undefined }
  // Nobody is to be moved when they have long gone on talking where they are.
  return client.execCommand('clientmove', values, { patienceMs: 5_000 })
}

export function clientPokeCommand(
  client: Pick<NativeProtocolClient, 'execCommand'>,
  clientId: number,
  message: string,
): Promise<void> {
  return client.execCommand('clientpoke', { clid: clientId, msg: message })
}

export async function queryClientInfo(
  client: Pick<NativeProtocolClient, 'execCommandWithResponse'>,
  clientId: number,
): Promise<NotifyRow> {
  const [row] = await client.execCommandWithResponse('clientinfo', { clid: clientId })
  if (!row) throw new Error(`no data returned for client ${clientId}`)
  return row
}

import type { NativeProtocolClient } from './client.ts'
import type { NotifyRow } from './rows.ts'

/** 1 a client, 2 a channel, 3 the whole server with target 0. */
type TextMessageTarget = 1 | 2 | 3

/**
 * By then a dead line has ended the connection. Whoever is told earlier that a message has failed writes it again, and it
 * arrives twice.
 */
const LONGEST_SILENCE_MS = 40_000

export function sendTextMessageCommand(
  client: Pick<NativeProtocolClient, 'execCommand'>,
  targetMode: TextMessageTarget,
  target: number | bigint,
  text: string,
): Promise<void> {
  const values = { targetmode: targetMode, target, msg: text }
  return client.execCommand('sendtextmessage', values, { timeoutMs: LONGEST_SILENCE_MS })
}

export function clientMoveCommand(
  client: Pick<NativeProtocolClient, 'execCommand'>,
  clientId: number,
  channelId: bigint,
  channelPassword: string,
): Promise<void> {
  const values = { clid: clientId, cid: channelId, cpw: channelPassword || undefined }
  return client.execCommand('clientmove', values, { timeoutMs: 10_000 })
}

export function clientPokeCommand(
  client: Pick<NativeProtocolClient, 'execCommand'>,
  clientId: number,
  message: string,
): Promise<void> {
  return client.execCommand('clientpoke', { clid: clientId, msg: message }, { timeoutMs: 10_000 })
}

export async function queryClientInfo(
  client: Pick<NativeProtocolClient, 'execCommandWithResponse'>,
  clientId: number,
): Promise<NotifyRow> {
  const [row] = await client.execCommandWithResponse('clientinfo', { clid: clientId })
  if (!row) throw new Error(`no data returned for client ${clientId}`)
  return row
}

import type { NativeProtocolClient } from './client.ts'
import { buildCommand } from './command-text.ts'
import type { NotifyRow } from './rows.ts'

/** 1 a client, 2 a channel, 3 the whole server with target 0. */
export type TextMessageTarget = 1 | 2 | 3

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
  const values = { targetmode: String(targetMode), target: String(target), msg: text }
  return client.execCommand(buildCommand('sendtextmessage', values), LONGEST_SILENCE_MS)
}

export function clientMoveCommand(
  client: Pick<NativeProtocolClient, 'execCommand'>,
  clientId: number,
  channelId: bigint,
  channelPassword: string,
): Promise<void> {
  const password = channelPassword ? { cpw: channelPassword } : undefined
  const values = { clid: String(clientId), cid: String(channelId), ...password }
  return client.execCommand(buildCommand('clientmove', values), 10_000)
}

export function clientPokeCommand(
  client: Pick<NativeProtocolClient, 'execCommand'>,
  clientId: number,
  message: string,
): Promise<void> {
  return client.execCommand(buildCommand('clientpoke', { clid: String(clientId), msg: message }), 10_000)
}

export async function queryClientInfo(
  client: Pick<NativeProtocolClient, 'execCommandWithResponse'>,
  clientId: number,
): Promise<NotifyRow> {
  const [row] = await client.execCommandWithResponse(`clientinfo clid=${clientId}`, 5_000)
  if (!row) throw new Error(`no data returned for client ${clientId}`)
  return row
}

import { AsyncLocalStorage } from 'node:async_hooks'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { encodeRow, type RowOut } from '@brondal/voice-link/command-text.ts'
import { Frame, frame, whenRead } from '@brondal/voice-link/link.ts'
import type { Channel, Client, World } from './world.ts'

/** Long lists travel in pieces of about this size, so that voice finds its way between them. */
const PIECE_CHARACTERS = 8 * 1024
const ROWS_AT_ONCE = 20

/**
 * What others than the payer get to read because of a command, in bytes. It follows the command through all that it
 * waits for. What goes on after the answer, such as a song, is on nobody's bill, and needs a limit of its own. It still
 * remembers the bill: with the payer's number in it, and not the client, people who have gone stay in no memory.
 */
export const bills = new AsyncLocalStorage<{ payerId: number; bytes: number }>()

/** Sends the same rows to everyone named. They are written out once. */
export function tell(listeners: Iterable<Client>, name: string, rows: RowOut | RowOut[]): void {
  const bill = bills.getStore()
  let frames: Buffer[] | undefined
  for (const listener of listeners) {
    if (!listener.link) continue
    frames ??= commandFrames(name, Array.isArray(rows) ? rows : [rows])
    for (const whole of frames) {
      listener.link.sendCommand(whole)
      if (bill && listener.id !== bill.payerId) bill.bytes += whole.length
    }
  }
}

/**
 * Sends a list that people can make as long as they like. To write out all of it at once could take seconds, in which
 * nobody hears the others, and more than a connection has room for.
 */
export async function tellLongList(listener: Client, name: string, rows: RowOut[]): Promise<void> {
  for (let at = 0; at < rows.length; at += ROWS_AT_ONCE) {
    tell([listener], name, rows.slice(at, at + ROWS_AT_ONCE))
    await nextTurn()
    if (listener.link) await whenRead(listener.link)
  }
}

function commandFrames(name: string, rows: RowOut[]): Buffer[] {
  const frames: Buffer[] = []
  let piece = ''
  for (const row of rows) {
    if (piece.length > PIECE_CHARACTERS) {
      frames.push(frame(Frame.command, piece))
      piece = ''
    }
    piece += `${piece ? '|' : `${name} `}${encodeRow(row)}`
  }
  if (piece) frames.push(frame(Frame.command, piece))
  return frames
}

export function sees(watcher: Client, channel: Channel): boolean {
  return watcher.channel === channel || watcher.subscriptions.has(channel)
}

/** Everyone who is kept informed about the people in a channel. */
export function watchersOf(world: World, channel: Channel): Client[] {
  const watchers: Client[] = []
  for (const client of world.clients.values()) if (client.link && sees(client, channel)) watchers.push(client)
  return watchers
}

/** Who did it, in the form that notifications carry. */
export function invokedBy(client: Client | null): RowOut {
  return {
    invokerid: client?.id ?? 0,
    invokername: client?.properties.client_nickname ?? 'Server',
    invokeruid: client?.person.uid ?? '',
  }
}

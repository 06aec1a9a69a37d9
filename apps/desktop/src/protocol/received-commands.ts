import type { createClientEvents } from './client-events.ts'
import type { ProtocolLogger } from './client-options.ts'
import type { ProofRequest } from './handshake.ts'
import type { PendingCommands } from './pending-commands.ts'
import { type NotifyRow, readRows } from './rows.ts'
import { readServerError, type ServerError } from './server-errors.ts'
import type { Work } from './turns.ts'
import { parseBigIntId, parseInteger } from './values.ts'

/** What the server's commands act on. */
export type ReceivingClient = {
  pending: PendingCommands
  proofRequest: ProofRequest
  events: ReturnType<typeof createClientEvents>
  logger: ProtocolLogger
  own: { clientID: number; channelID: bigint }
  /** The server's error numbers have words of ours. */
  errorsAreNumbers?: boolean
  /** Whether there is room for one more error that nobody has asked for. */
  mayComplain(): boolean
  /** The server greets and expects us to say who we are. */
  greeted(): void
  /** The server has let us in. */
  accepted(): void
  /** An error that answers none of our commands. */
  refused(error: ServerError): void
}

/**
 * One command of the server: first whoever has asked for it, then whoever follows the server, then what we need of it
 * ourselves. It may have thousands of rows, and stops after each.
 */
export function* receiveCommand(client: ReceivingClient, command: string, delivered: unknown): Work {
  const { pending, events, own } = client
  if (command === 'error') {
    receiveError(client, readRows(command, delivered).slice(0, 1))
    return
  }
  const rows = readRows(command, delivered)
  const answered: NotifyRow[] = rows.length ? rows : [{}]
  for (const row of answered) yield pending.collect(command, row)
  for (const row of answered) {
    noteOwnChannel(own, command, row)
    yield events.emit('commandReceived', command, row)
  }
  actOn(client, command, rows)
}

/** An error is one row, and that of its command is known only until it is settled. */
function receiveError(client: ReceivingClient, rows: NotifyRow[]): void {
  const { pending, logger, events } = client
  const [row = {}] = rows
  if (client.errorsAreNumbers) delete row.msg
  const isAnswer = pending.nameFile(row)
  if (!isAnswer && !client.mayComplain()) return
  events.emit('commandReceived', 'error', row)
  if (pending.settle(rows)) return
  const error = readServerError(row)
  if (error.id === 0) return
  logger.error('untagged server error', error.id, error.message, error.extraMessage)
  client.refused(error)
}

function noteOwnChannel(own: ReceivingClient['own'], command: string, row: NotifyRow): void {
  const comesOrMoves = command === 'notifycliententerview' || command === 'notifyclientmoved'
  if (comesOrMoves && own.clientID > 0 && parseInteger(row.clid, 0) === own.clientID)
    own.channelID = parseBigIntId(row.ctid ?? row.cid)
}

function actOn(client: ReceivingClient, command: string, rows: NotifyRow[]): void {
  const { own } = client
  switch (command) {
    case 'handshakeidentityproof':
      client.proofRequest.arrived(rows)
      break
    case 'initserver':
      own.clientID = Math.max(parseInteger(rows[0]?.aclid, 0), 0) || own.clientID
      client.accepted()
      break
    case 'initivexpand2':
    case 'initivexpand':
      client.greeted()
      break
  }
}

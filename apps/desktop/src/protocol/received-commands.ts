import {
  type createClientEvents,
  readClientEnter,
  readClientLeave,
  readClientMoved,
  readPoke,
} from './client-events.ts'
import type { ProtocolLogger } from './client-options.ts'
import type { ProofRequest } from './handshake.ts'
import type { PendingCommands } from './pending-commands.ts'
import { FILE_LIST_BULK_COMMANDS, type NotifyRow, readRows } from './rows.ts'
import { readServerError, type ServerError } from './server-errors.ts'
import type { Work } from './turns.ts'
import { parseInteger } from './values.ts'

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
 * One command of the server: first the answers, then the log, through which the session follows, then the rest. It
 * may have thousands of rows, and stops after each.
 */
export function* receiveCommand(client: ReceivingClient, command: string, delivered: unknown): Work {
  const { pending, events } = client
  if (command === 'error') {
    receiveError(client, readRows(command, delivered).slice(0, 1))
    return
  }
  const rows = readRows(command, delivered)
  const answered: NotifyRow[] = rows.length ? rows : [{}]
  for (const row of answered) yield pending.collect(command, row)
  if (FILE_LIST_BULK_COMMANDS.includes(command)) logCommand(client, command, answered)
  else for (const row of answered) yield logCommand(client, command, row)
  actOn(client, command, rows)
  for (const row of rows) yield actOnRow(client, command, row)
  for (const row of answered) yield events.emit('commandHandled', command, row)
}

/** An error is one row, and that of its command is known only until it is settled. */
function receiveError(client: ReceivingClient, rows: NotifyRow[]): void {
  const { pending, logger } = client
  const [row = {}] = rows
  if (client.errorsAreNumbers) delete row.msg
  const isAnswer = pending.nameFile(row)
  if (!isAnswer && !client.mayComplain()) return
  logCommand(client, 'error', row)
  if (pending.settle(rows)) return
  const error = readServerError(row)
  if (error.id === 0) return
  logger.error('untagged server error', error.id, error.message, error.extraMessage)
  client.refused(error)
}

function logCommand({ logger }: ReceivingClient, command: string, entry: NotifyRow | NotifyRow[]): void {
  try {
    logger.debug('received command', command, entry)
  } catch (error) {
    // One notification that its reader stumbles over must not cost the connection.
    logger.error(`native event ${command} handler failed`, error)
  }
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

function actOnRow({ events, own }: ReceivingClient, command: string, row: NotifyRow): void {
  switch (command) {
    case 'notifycliententerview': {
      const client = readClientEnter(row)
      if (client.id <= 0) break
      if (client.id === own.clientID) own.channelID = client.channelID
      events.emit('clientEnter', client)
      break
    }
    case 'notifyclientleftview':
      events.emit('clientLeave', readClientLeave(row))
      break
    case 'notifyclientmoved': {
      const move = readClientMoved(row)
      if (move.id === own.clientID) own.channelID = move.targetChannelID
      events.emit('clientMoved', move)
      break
    }
    case 'notifyclientpoke':
      events.emit('poked', readPoke(row))
      break
  }
}

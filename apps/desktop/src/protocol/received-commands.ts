import {
  type createClientEvents,
  readClientEnter,
  readClientLeave,
  readClientMoved,
  readPoke,
} from './client-events.ts'
import type { ProtocolLogger } from './client-options.ts'
import type { ProofRequest } from './handshake.ts'
import { type PendingCommands, readServerError, type ServerError } from './pending-commands.ts'
import { FILE_LIST_BULK_COMMANDS, type NotifyRow, readRows } from './rows.ts'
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
  /** The server greets and expects us to say who we are. */
  greeted(): void
  /** The server has let us in. */
  accepted(): void
  /** An error that answers none of our commands. */
  refused(error: ServerError): void
}

/** One command of the server: first the answers, then the log, through which the session follows, then the rest. */
export function receiveCommand(client: ReceivingClient, command: string, delivered: unknown): void {
  const rows = readRows(command, delivered)
  const answered: NotifyRow[] = rows.length ? rows : [{}]
  if (command !== 'error') client.pending.collect(command, answered)
  else if (client.errorsAreNumbers) for (const row of rows) delete row.msg
  logCommand(client, command, answered)
  if (command === 'error') receiveError(client, answered)
  else {
    actOn(client, command, rows)
    for (const row of answered) client.events.emit('commandHandled', command, row)
  }
}

function logCommand({ pending, logger }: ReceivingClient, command: string, rows: NotifyRow[]): void {
  const entries = FILE_LIST_BULK_COMMANDS.includes(command) ? [rows] : rows
  for (const entry of entries) {
    if (command === 'error') pending.nameFile(entry as NotifyRow)
    try {
      logger.debug('received command', command, entry)
    } catch (error) {
      // One notification that its reader stumbles over must not cost the connection.
      logger.error(`native event ${command} handler failed`, error)
    }
  }
}

function receiveError({ pending, logger, refused }: ReceivingClient, rows: NotifyRow[]): void {
  if (pending.settle(rows)) return
  const error = readServerError(rows[0])
  if (error.id === 0) return
  logger.error('untagged server error', error.id, error.message, error.extraMessage)
  refused(error)
}

function actOn(client: ReceivingClient, command: string, rows: NotifyRow[]): void {
  const { events, own } = client
  switch (command) {
    case 'handshakeidentityproof':
      client.proofRequest.arrived(rows)
      break
    case 'notifycliententerview':
      for (const info of rows.map(readClientEnter).filter(({ id }) => id > 0)) {
        if (info.id === own.clientID) own.channelID = info.channelID
        events.emit('clientEnter', info)
      }
      break
    case 'notifyclientleftview':
      for (const row of rows) events.emit('clientLeave', readClientLeave(row))
      break
    case 'notifyclientmoved':
      for (const info of rows.map(readClientMoved)) {
        if (info.id === own.clientID) own.channelID = info.targetChannelID
        events.emit('clientMoved', info)
      }
      break
    case 'notifyclientpoke':
      for (const row of rows) events.emit('poked', readPoke(row))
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

import { Failure } from '../i18n/failure.ts'
import type { NotifyRow } from './rows.ts'
import { CommandError, type FileHint, readServerError } from './server-errors.ts'

/** Replies that come as a notification of another name. Their command waits for it, not only for its success. */
const COMMAND_NOTIFY_TO_COMMAND = new Map([
  ['notifystartdownload', 'ftinitdownload'],
  ['notifystartupload', 'ftinitupload'],
  ['notifyconnectioninfo', 'getconnectioninfo'],
  ['notifyserverconnectioninfo', 'serverrequestconnectioninfo'],
])
const COMMANDS_AWAITING_NOTIFY = new Set(COMMAND_NOTIFY_TO_COMMAND.values())

type PendingCommand = FileHint & {
  returnCode: string
  name: string
  clientTransferId?: string
  rows: NotifyRow[]
  /** Its success has arrived, the notification that it waits for has not. */
  succeeded: boolean
  /** Nobody waits any more. Its answer may still come, and is not that of the next command of this name. */
  isLate: boolean
  timer: NodeJS.Timeout
  resolve(rows: NotifyRow[]): void
  reject(error: unknown): void
}

export type PendingCommands = ReturnType<typeof createPendingCommands>

/** The commands that wait for the server's answer, in the order in which they were sent. */
export function createPendingCommands() {
  const pendingErrors = new Map<string, PendingCommand>()
  const abandonedTransfers = new Set<string>()
  let sent = 0

  function end(command: PendingCommand) {
    clearTimeout(command.timer)
    pendingErrors.delete(command.returnCode)
  }

  function fail(command: PendingCommand, error: unknown) {
    end(command)
    command.reject(error)
  }

  /** Answers come in the order of their commands: what was sent before this one gets none any more. */
  function forgetLate({ name, returnCode }: PendingCommand) {
    for (const other of pendingErrors.values()) {
      if (other.returnCode === returnCode) return
      if (other.isLate && other.name === name) end(other)
    }
  }

  function complete(command: PendingCommand, rows: NotifyRow[]) {
    end(command)
    command.resolve(rows)
  }

  function giveRow(command: PendingCommand, row: NotifyRow) {
    if (command.isLate) return
    command.rows.push(row)
    if (command.succeeded) complete(command, command.rows)
  }

  function takerOf(notification: string, row: NotifyRow): PendingCommand | undefined {
    const tagged = pendingErrors.get(row.return_code ?? '')
    if (tagged) return tagged
    const answered = COMMAND_NOTIFY_TO_COMMAND.get(notification)
    const open = pendingErrors.values().filter(({ name, rows }) => name === answered && rows.length === 0)
    return chooseTransfer([...open], row) ?? pendingErrors.values().find(({ name }) => name === notification)
  }

  /** By order alone, one download could get the key of another. */
  function chooseTransfer(open: PendingCommand[], { clientftfid }: NotifyRow): PendingCommand | undefined {
    if (!clientftfid) return open[0]
    if (abandonedTransfers.delete(clientftfid)) return undefined
    return open.find(({ clientTransferId }) => clientTransferId === clientftfid) ?? open[0]
  }

  return {
    /** Waits for the answer to the command that `send` hands over under the given return code. */
    run(
      name: string,
      options: FileHint & { timeoutMs: number; clientTransferId?: string },
      send: (returnCode: string) => void,
    ): Promise<NotifyRow[]> {
      const { timeoutMs, clientTransferId } = options
      const { promise, resolve, reject } = Promise.withResolvers<NotifyRow[]>()
      const command: PendingCommand = {
        returnCode: `nc-${++sent}`,
        name,
        clientTransferId,
        fileName: options.fileName?.trim() || undefined,
        filePath: options.filePath?.trim() || undefined,
        rows: [],
        succeeded: false,
        isLate: false,
        timer: setTimeout(() => {
          if (clientTransferId) abandonedTransfers.add(clientTransferId)
          const error = new Failure('commandError.timeout', { command: name })
          if (COMMANDS_AWAITING_NOTIFY.has(name)) return fail(command, error)
          command.isLate = true
          command.rows = []
          reject(error)
        }, timeoutMs),
        resolve,
        reject,
      }
      pendingErrors.set(command.returnCode, command)
      try {
        send(command.returnCode)
      } catch (error) {
        fail(command, error)
      }
      return promise
    },

    /** Hands a row of a notification to the command that it answers, if there is one. */
    collect(notification: string, row: NotifyRow) {
      const command = pendingErrors.size > 0 && takerOf(notification, row)
      if (command) giveRow(command, row)
    },

    /** Adds the file of its command to an error reply, if there is one: the server does not repeat it. */
    nameFile(row: NotifyRow): boolean {
      const command = pendingErrors.get(row.return_code ?? '')
      if (command?.fileName) row.name ??= command.fileName
      if (command?.filePath) row.path ??= command.filePath
      return !!command
    },

    /** Settles the command that an error reply belongs to; false when it belongs to none. */
    settle(reply: NotifyRow[]): boolean {
      const command = pendingErrors.get(reply[0]?.return_code ?? '')
      if (!command) return false
      forgetLate(command)
      if (command.isLate) {
        end(command)
        return false
      }
      const error = readServerError(reply[0])
      if (error.id === 0 && command.rows.length === 0 && COMMANDS_AWAITING_NOTIFY.has(command.name)) {
        command.succeeded = true
      } else if (error.id === 0) {
        complete(command, command.rows.length ? command.rows : reply)
      } else {
        fail(command, new CommandError(error, command))
      }
      return true
    },

    failAll(error: Error) {
      for (const command of [...pendingErrors.values()]) fail(command, error)
    },
  }
}

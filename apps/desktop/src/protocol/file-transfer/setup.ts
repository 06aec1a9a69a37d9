import type { CommandRow, CommandValue } from '@brondal/native-bridge/connection-module.ts'
import { Failure } from '../../i18n/failure.ts'
import { formatNativeFtWire } from '../command-text.ts'
import { commandErrorId, errorMessage } from '../errors.ts'
import type { NotifyRow } from '../rows.ts'
import { CommandError, type FileHint } from '../server-errors.ts'
import { parseBigIntId, parseInteger } from '../values.ts'
import {
  type FileTransferArgs,
  resolveFileTransferArgs,
  resolveFileTransferArgsForChannel,
  withoutTrailingSlash,
  withTrailingSlash,
} from './paths.ts'

type TransferInit = {
  fileTransferKey: string
  clientFileTransferID: number
  serverFileTransferID: number
  /** Where the server wants this transfer to go. The host is empty unless it has named one. */
  host: string
  port: number
  /** Whether this server's files come with reports of how much has arrived. */
  isReported: boolean
}
export type UploadInit = TransferInit & { seekPosition: bigint }
export type DownloadInit = TransferInit & { size: bigint }
type FileTransferInitResult = UploadInit | DownloadInit

const LAST_RESORT_FILE_TRANSFER_PORT = 30303
const START_TIMEOUT_MS = 15_000
const FILE_CHANGE_TIMEOUT_MS = 10_000
const FILE_NOT_FOUND = 2051

type ExecCommand = (
  name: string,
  rows: CommandRow[],
  timeoutMs: number,
  fileHint: FileHint,
) => Promise<NotifyRow[]>

/** One way to ask for a file: servers differ in how they want its directory written. */
type Attempt = { form: string; path: string; count: string }

/** Asks the server for uploads, downloads and changes of remote files. */
export function createFileTransfers(execCommand: ExecCommand) {
  let nextTransferId = 1
  let reportedPort = 0

  function readTransfer(row: NotifyRow, sentId: number): TransferInit {
    const port = validPort(parseInteger(row.port, 0))
    if (port) reportedPort = port
    return {
      fileTransferKey: checkedKey(row.ftkey),
      clientFileTransferID: parseInteger(row.clientftfid, sentId),
      serverFileTransferID: parseInteger(row.serverftfid, 0),
      // A server with several addresses names all of them.
      host: (row.ip ?? '').split(',', 1)[0]!.trim(),
      port: resolveFileTransferPort(port, reportedPort),
      isReported: row.reports === '1',
    }
  }

  return {
    initUpload(
      channelID: bigint,
      path: string,
      password: string,
      size: number | bigint,
      overwrite = true,
      fileName?: string,
    ): Promise<UploadInit> {
      const file = resolveFileTransferArgsForChannel(channelID, path, fileName)
      return tryForms(file, '', async ({ form, path, count }) => {
        const clientftfid = nextTransferId++
        const values = {
          path,
          name: file.name,
          cid: channelValue(channelID),
          cpw: password,
          size: BigInt(size) <= Number.MAX_SAFE_INTEGER ? Number(size) : String(size),
          overwrite: isSpecial(file) || overwrite,
          resume: false,
          proto: 1,
          clientftfid,
        }
        console.info(`[ft] ftinitupload attempt ${count} form=${form}`, ...loggable('ftinitupload', values))
        const [row = {}] = await execCommand('ftinitupload', [values], START_TIMEOUT_MS, hintOf(file))
        return { ...readTransfer(row, clientftfid), seekPosition: parseBigIntId(row.seekpos) }
      })
    },

    initDownload(
      channelID: bigint,
      path: string,
      password: string,
      fileName?: string,
    ): Promise<DownloadInit> {
      const file = resolveFileTransferArgs(path, fileName)
      return tryForms(file, '+proto', async ({ form, path, count }) => {
        const clientftfid = nextTransferId++
        const cid = channelValue(channelID)
        const values = { path, name: file.name, cid, cpw: password, seekpos: 0, proto: 1, clientftfid }
        const [wire] = loggable('ftinitdownload', values)
        const asked = {
          cid,
          path,
          name: file.name,
          fullPath: file.fullPath,
          codePoints: codePoints(file.name),
        }
        console.info(`[ft] ftinitdownload attempt ${count} form=${form}`, asked, wire)
        try {
          const [row = {}] = await execCommand('ftinitdownload', [values], START_TIMEOUT_MS, hintOf(file))
          const transfer = { ...readTransfer(row, clientftfid), size: parseBigIntId(row.size) }
          console.info(`[ft] ftinitdownload OK form=${form} size=${transfer.size} port=${transfer.port}`)
          return transfer
        } catch (error) {
          const id = error instanceof CommandError ? error.id : '?'
          console.info(`[ft] ftinitdownload FAIL form=${form} id=${id} pathHint=${path}`, errorMessage(error))
          throw error
        }
      })
    },

    async deleteFile(channelID: bigint, remotePath: string, password = '', fileName?: string): Promise<void> {
      const file = resolveFileTransferArgsForChannel(channelID, remotePath, fileName)
      await tryForms(file, '', ({ form, path, count }) => {
        const values = { path, name: file.name, cid: channelValue(channelID), cpw: password }
        console.info(`[ft] ftdeletefile attempt ${count} form=${form}`, loggable('ftdeletefile', values)[0])
        return execCommand('ftdeletefile', [values], FILE_CHANGE_TIMEOUT_MS, hintOf(file))
      })
    },

    async renameFile(
      channelID: bigint,
      oldRemotePath: string,
      newRemotePath: string,
      password = '',
    ): Promise<void> {
      const file = resolveFileTransferArgs(oldRemotePath)
      const newname = resolveFileTransferArgs(newRemotePath).fullPath
      const values = { cid: channelValue(channelID), cpw: password, oldname: file.fullPath, newname }
      console.info('[ft] ftrenamefile', loggable('ftrenamefile', values)[0])
      await execCommand('ftrenamefile', [values], FILE_CHANGE_TIMEOUT_MS, hintOf(file))
    },

    portOf: ({ port }: FileTransferInitResult) => port,
    forgetPort() {
      reportedPort = 0
    },
  }
}

/** It is sent to wherever the server says. Whoever listens there may obey whole lines, but never a single word. */
function checkedKey(key = ''): string {
  if (/[^!-~]/.test(key)) throw new Failure('fileTransfer.badKey')
  return key
}

/** The port of a data connection: that of the transfer, else the last one that the server reported. */
function resolveFileTransferPort(port: number, lastPort: number): number {
  return port || lastPort || LAST_RESORT_FILE_TRANSFER_PORT
}

async function tryForms<T>(
  file: FileTransferArgs,
  formSuffix: string,
  attempt: (attempt: Attempt) => Promise<T>,
): Promise<T> {
  const bare = withoutTrailingSlash(file.path)
  const slash = withTrailingSlash(file.path)
  const forms = isSpecial(file)
    ? [{ form: 'icon-avatar', path: '' }]
    : [
        { form: `list-bare+basename${formSuffix}`, path: bare },
        ...(slash === bare ? [] : [{ form: `oldclient-slash+basename${formSuffix}`, path: slash }]),
      ]
  for (const [index, form] of forms.slice(0, -1).entries()) {
    try {
      return await attempt({ ...form, count: `${index + 1}/${forms.length}` })
    } catch (error) {
      if (!isFileNotFoundError(error)) throw error
    }
  }
  return attempt({ ...forms.at(-1)!, count: `${forms.length}/${forms.length}` })
}

function isSpecial({ path }: FileTransferArgs): boolean {
  return path === ''
}

export const isFileNotFoundError = (error: unknown): boolean => commandErrorId(error) === FILE_NOT_FOUND

function hintOf({ name, fullPath }: FileTransferArgs): FileHint {
  return { fileName: name, filePath: fullPath }
}

/** The connection module takes numbers of 32 bits; larger ids go as text. */
function channelValue(channelID: bigint): CommandValue {
  return channelID <= 0x7fffffff ? Number(channelID) : String(channelID)
}

function validPort(port: number): number {
  return Number.isInteger(port) && port >= 1 && port <= 65_535 ? port : 0
}

/** The wire form and the values of a command as the log may show them: without the channel's password. */
function loggable(command: string, values: CommandRow): [wire: string, values: CommandRow] {
  const masked = values.cpw ? { ...values, cpw: '***' } : values
  return [formatNativeFtWire(command, masked), masked]
}

function codePoints(name: string): string {
  return Array.from(name, (character) => `U+${character.codePointAt(0)!.toString(16).padStart(4, '0')}`).join(
    ' ',
  )
}

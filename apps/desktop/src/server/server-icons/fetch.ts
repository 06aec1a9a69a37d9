import { setTimeout as delay } from 'node:timers/promises'
import { Failure } from '../../i18n/failure.ts'
import { errorMessage } from '../../protocol/errors.ts'
import { readDownload } from '../../protocol/file-transfer/read.ts'
import { isFileNotFoundError } from '../../protocol/file-transfer/setup.ts'
import type { Session } from '../../session/session.ts'
import { resolveFileTransferHost } from '../../session/staying/transfer-host.ts'
import { isTemporary } from './failures.ts'

const MOST_BYTES = 1024 * 1024
const SIGNED_PATH_RETRY_DELAY_MS = 400
const SECOND_ATTEMPT_DELAY_MS = 200

export const fetchIcon = (session: Session, iconId: number): Promise<Buffer> =>
  underItsName(iconId, async (name) => {
    try {
      return await download(session, name)
    } catch (error) {
      if (!isTemporary(error)) throw error
    }
    await delay(SECOND_ATTEMPT_DELAY_MS)
    return download(session, name)
  })

async function download(session: Session, name: string): Promise<Buffer> {
  const client = session.service.requireConnectedClient()
  const transfer = await client.fileTransferInitDownload(0n, name, '')
  if (transfer.size > MOST_BYTES)
    throw new Failure('serverIcons.tooLargeToShow', { size: String(transfer.size) })
  const host = resolveFileTransferHost(session, transfer)
  return readDownload((target) => client.downloadFileData(host, transfer, target))
}

/** Half of all ids are above what a signed number holds: some programs name their files by the negative one. */
export function iconRemotePaths(iconId: number): [name: string, signed?: string] {
  const signed = iconId | 0
  return signed < 0 ? [`/icon_${iconId}`, `/icon_${signed}`] : [`/icon_${iconId}`]
}

export async function underItsName<Result>(
  iconId: number,
  use: (name: string) => Promise<Result>,
): Promise<Result> {
  const [name, signed] = iconRemotePaths(iconId)
  try {
    return await use(name)
  } catch (error) {
    if (!signed || !isFileNotFoundError(error)) throw error
    console.info(`[icons] ${name}: ${errorMessage(error)}; retrying as ${signed}`)
  }
  await delay(SIGNED_PATH_RETRY_DELAY_MS)
  return use(signed)
}

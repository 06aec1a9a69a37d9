import { createHash } from 'node:crypto'
import { mkdir, rm, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { errorMessage } from '@brondal/shared/errors/error-text.ts'
import { formatBytes } from '@brondal/shared/pack-catalog/format-bytes.ts'
import { startSilence } from '../catalogue/download.ts'
import { fetchPrivately } from '../catalogue/fetch.ts'
import { Failure } from '../i18n/failure.ts'
import { reasonOf } from '../i18n/system-failure.ts'
import { type UpdateVersion, updateAddress } from './check.ts'
import { fetchAsSent } from './fetch-as-sent.ts'

/** For the log of the updater window. */
export type UpdateLog = (type: 'info' | 'error', message: string) => void

const HEADERS = {
  Accept: 'application/gzip, application/x-gzip, application/octet-stream, */*',
  // The checksum is that of the package as it lies there.
  'Accept-Encoding': 'identity',
}
const MOST_BYTES = 1024 ** 3
const PROGRESS_EVERY_MS = 100

/** Loads a package into this file, as it is: nobody unpacks anything before its checksum is right. */
export async function downloadPackage(
  { channel, platform, arch, version, sha256 }: UpdateVersion,
  path: string,
  { progress, log }: { progress(fraction: number): void; log: UpdateLog },
): Promise<void> {
  if (!/^[\da-f]{64}$/.test(sha256)) throw new Failure('updates.noChecksum')
  const query = { type: 'update-download', platform, arch, version: version.toString(), channel }
  const address = updateAddress(query)
  const { host } = new URL(address)
  log('info', `Downloading version ${version} (${platform}/${arch}, channel=${channel}) from ${host}`)

  const silence = startSilence()
  const hash = createHash('sha256')
  let received = 0
  let total = 0
  try {
    const response = await fetchPrivately(address, silence.signal, HEADERS, fetchAsSent)
    const { ok, status, headers, body } = response
    if (!ok || !body) throw new Failure('download.failed', { status })
    total = Number(headers.get('content-length')) || 0
    await mkdir(dirname(path), { recursive: true })
    await writeFile(path, piecesOf(body), { signal: silence.signal })
    if (received === 0 || received < total) throw new Error('The connection has ended.')
    const actual = hash.digest('hex')
    if (actual !== sha256) {
      log('error', `Update archive SHA-256 mismatch: expected ${sha256}, got ${actual}`)
      throw new Failure('updates.damaged')
    }
    log('info', `Update archive SHA-256 verified (${sha256}).`)
  } catch (error) {
    await rm(path, { force: true })
    silence.signal.throwIfAborted()
    throw inWords(error)
  } finally {
    silence.end()
  }

  async function* piecesOf(body: AsyncIterable<Uint8Array>) {
    let toldAt = 0
    for await (const piece of body) {
      silence.broken()
      // Hotels and trains answer in the place of others until people have agreed to something.
      if (received === 0 && isPage(piece)) throw new Failure('archive.isPage')
      received += piece.length
      if (received > MOST_BYTES) throw new Failure('download.tooLarge', { size: formatBytes(MOST_BYTES) })
      hash.update(piece)
      yield piece
      if (performance.now() - toldAt < PROGRESS_EVERY_MS) continue
      toldAt = performance.now()
      progress(total > 0 ? Math.min(1, received / total) : 0)
    }
  }

  function inWords(error: unknown): unknown {
    if (error instanceof Failure) return error
    log('error', errorMessage(Object(error).cause ?? error))
    const { syscall } = error as NodeJS.ErrnoException
    return syscall === undefined
      ? new Failure('updates.incomplete', { received, total: total || '?' }, { cause: error })
      : new Failure('download.notSaved', { reason: reasonOf(error) }, { cause: error })
  }
}

const isPage = (start: Uint8Array) => /^\s*</.test(Buffer.from(start.subarray(0, 64)).toString('latin1'))

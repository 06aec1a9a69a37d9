/*
 * Describes the connection module in one log line, with its hash and size, so that two
 * installations can be compared. A missing or unreadable module gives a line too, not an error.
 */
import { createHash } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { pipeline } from 'node:stream/promises'
import { resolveNativePath } from '@brondal/native-bridge/folders.ts'
import { CONNECTION_NODE } from '@brondal/native-bridge/load.ts'

/** Which build of the connection module runs. */
export async function describeNativeDigest(version: string): Promise<string> {
  const nativePath = resolveNativePath(CONNECTION_NODE)
  const module = `[startup] version ${version} — ${CONNECTION_NODE}`
  if (!nativePath) return `${module} not found`
  try {
    // A module can be a folder that names its script.
    const file = createRequire(import.meta.url).resolve(nativePath)
    const hash = createHash('sha256')
    // The file flows through the hash in pieces and is not held in memory whole. The digest may be
    // taken once the pipeline has finished.
    const [{ size }] = await Promise.all([stat(file), pipeline(createReadStream(file), hash)])
    return `${module} sha256=${hash.digest('hex')} size=${size} (${nativePath})`
  } catch (error) {
    return `${module} sha256 failed: ${(error as Error).message} (${nativePath})`
  }
}

import { PassThrough, type Writable } from 'node:stream'
import { buffer } from 'node:stream/consumers'

/** Takes a small download into memory. */
export async function readDownload(download: (target: Writable) => Promise<void>): Promise<Buffer> {
  const target = new PassThrough()
  const [data] = await Promise.all([buffer(target), download(target)])
  return data
}

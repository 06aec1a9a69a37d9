import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import { basename, extname } from 'node:path'
import type { Body } from './http-request.ts'

export type Fields = Record<string, string>

/** A form as a browser sends it. The files are read only as they go. */
export async function buildMultipart(
  fields: Fields,
  files: string[],
  progress: (share: number) => void = () => {},
): Promise<Body & { contentType: string }> {
  const boundary = `----BRDBugReport${Date.now().toString(16)}`
  const start = Buffer.from(
    Object.entries(fields)
      .map(([name, value]) => `${partHead(boundary, `name="${name}"`)}\r\n${value}\r\n`)
      .join(''),
  )
  const parts = await Promise.all(
    files.map(async (path) => {
      const name = `name="log_files[]"; filename="${basename(path).replaceAll('"', '_')}"`
      const head = Buffer.from(`${partHead(boundary, name)}Content-Type: ${contentTypeFor(path)}\r\n\r\n`)
      return { path, head, bytes: (await stat(path)).size }
    }),
  )
  const end = Buffer.from(`--${boundary}--\r\n`)
  const filesLength = parts.reduce((sum, { head, bytes }) => sum + head.length + bytes + 2, 0)
  const length = start.length + filesLength + end.length

  async function* pieces() {
    yield start
    for (const { path, head, bytes } of parts) {
      yield head
      if (bytes > 0) yield* createReadStream(path, { end: bytes - 1 })
      yield Buffer.from('\r\n')
    }
    yield end
  }
  async function* countedPieces() {
    let sent = 0
    for await (const piece of pieces()) {
      yield piece as Buffer
      sent += piece.length
      progress(sent / length)
    }
  }
  return { contentType: `multipart/form-data; boundary=${boundary}`, length, pieces: countedPieces }
}

const partHead = (boundary: string, name: string) =>
  `--${boundary}\r\nContent-Disposition: form-data; ${name}\r\n`

function contentTypeFor(path: string): string {
  return ['.txt', '.log'].includes(extname(path).toLowerCase()) ? 'text/plain' : 'application/octet-stream'
}

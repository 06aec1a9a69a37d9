import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'

const COMES_WITHIN_MS = 10_000
/** Whoever reads no more for so long gets no more: 20 s. */
const MOST_UNREAD_BYTES = 8 * 1024 ** 2

export type Reader = Awaited<ReturnType<typeof waitForReader>>

/** Waits at an address that nobody can guess, for the one who was told it. */
export async function waitForReader() {
  const path = `/${randomBytes(32).toString('base64url')}`
  const gone = Promise.withResolvers<void>()
  let reader: ServerResponse | undefined

  const server = createServer((request, response) => {
    if (request.url !== path || reader) return void response.writeHead(404).end()
    reader = response
    response.on('close', gone.resolve)
    response.writeHead(200, {
      'content-type': 'application/octet-stream',
      // The pages come from another port.
      'access-control-allow-origin': '*',
      'cache-control': 'no-store',
    })
    server.close()
  })
  await once(server.listen(0, '127.0.0.1'), 'listening')
  const patience = setTimeout(() => {
    if (reader) return
    server.close()
    gone.resolve()
  }, COMES_WITHIN_MS)
  gone.promise.then(() => clearTimeout(patience))

  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}${path}`,
    gone: gone.promise,
    /** What comes before the reader is lost. */
    send(samples: Float32Array): void {
      reader?.write(new Uint8Array(samples.buffer))
      if (reader && reader.writableLength > MOST_UNREAD_BYTES) reader.destroy()
    },
  }
}

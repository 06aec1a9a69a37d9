import { randomBytes, timingSafeEqual } from 'node:crypto'
import type { IncomingMessage, ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Duplex } from 'node:stream'
import type { WebSocket, WebSocketServer } from 'ws'
import { SITE, windowOf } from '../addresses.ts'
import { PIECE_BYTES } from './pieces.ts'

// An import would load all of `fetch` along with it, and Chromium start that much later.
const { createServer } = process.getBuiltinModule('node:http')

type Visitors = {
  request(request: IncomingMessage, response: ServerResponse): void
  /** A window asks where to begin. It is ours only if it brings the secret. */
  windowStart(window: number, isOurs: boolean, request: IncomingMessage, response: ServerResponse): void
  connection(socket: WebSocket): void
}

export type Listener = {
  port: number
  /** What Chromium must send along with each request: a cookie that no page can read. */
  cookie: { name: string; value: string; domain: string }
  close(): void
}

/**
 * Serves the pages on the loopback address, where every program and every user of this computer can knock. Only
 * our Chromium knows the secret, which is new at each start.
 */
export async function openListener(visitors: Visitors): Promise<Listener> {
  const cookie = { name: 'shell', value: randomBytes(32).toString('base64url'), domain: `.${SITE}` }
  const expected = Buffer.from(`${cookie.name}=${cookie.value}`)
  let sockets: WebSocketServer | undefined

  const server = createServer((request, response) => {
    const window = windowOf(`http://${request.headers.host}${request.url}`)
    if (window !== undefined) visitors.windowStart(window, isOurs(request), request, response)
    else if (isOurs(request)) visitors.request(request, response)
    else response.writeHead(403).end()
  })
  server.on('upgrade', async (request: IncomingMessage, connection: Duplex, head: Buffer) => {
    const isOwnPage = request.headers.origin?.endsWith(`.${SITE}`)
    if (!isOwnPage || !isOurs(request)) return connection.destroy()
    // A connection that breaks meanwhile is no fault.
    connection.on('error', () => {})
    // In all folders above, the next import would look for a helper, which other users of the computer could put there.
    process.env.WS_NO_BUFFER_UTIL = 'true'
    // Loaded only now: Chromium starts after this file, and would have to wait.
    const { WebSocketServer } = await import('ws')
    sockets ??= new WebSocketServer({ noServer: true, maxPayload: PIECE_BYTES })
    sockets.handleUpgrade(request, connection, head, visitors.connection)
  })
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(0, '127.0.0.1', resolve)
  })
  // The windows keep the application alive, not the listener.
  server.unref()

  return {
    port: (server.address() as AddressInfo).port,
    cookie,
    close() {
      for (const socket of sockets?.clients ?? []) socket.terminate()
      server.closeAllConnections()
      server.close()
    },
  }

  function isOurs({ headers }: IncomingMessage): boolean {
    return (headers.cookie ?? '').split('; ').some((text) => {
      const given = Buffer.from(text)
      return given.length === expected.length && timingSafeEqual(given, expected)
    })
  }
}

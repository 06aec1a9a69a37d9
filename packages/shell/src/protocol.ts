import type { IncomingMessage, ServerResponse } from 'node:http'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { ReadableStream } from 'node:stream/web'
import { fromStandIn } from './addresses.ts'

type SchemeHandler = (request: Request) => Response | Promise<Response>

const handlers = new Map<string, SchemeHandler>()

/** The application's own URL schemes. */
export const protocol = {
  /** The answer's body may be a stream. */
  handle(scheme: string, handler: SchemeHandler): void {
    handlers.set(scheme, handler)
  },
}

/** Answers a page that has asked for one of our own addresses by its stand-in. */
export async function serveOwnAddress(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const address = fromStandIn(`http://${request.headers.host}${request.url}`)
  try {
    const answer = await handlers.get(new URL(address).protocol.slice(0, -1))?.(
      toWebRequest(request, address),
    )
    if (!answer) return void response.writeHead(404).end()
    response.writeHead(answer.status, Object.fromEntries(answer.headers))
    if (answer.body) await pipeline(Readable.fromWeb(answer.body as ReadableStream), response)
    else response.end()
  } catch (error) {
    // A page that stops listening is no fault.
    if (response.destroyed) return
    console.error(`[shell] could not answer ${address}:`, error)
    if (response.headersSent) response.destroy()
    else response.writeHead(500).end()
  }
}

function toWebRequest({ method, headers }: IncomingMessage, address: string): Request {
  const { cookie: _secret, ...others } = headers
  return new Request(address, { method, headers: others as Record<string, string> })
}

import http from 'node:http'
import https from 'node:https'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'

const REQUEST_IDLE_TIMEOUT_MS = 30_000
const MAX_ANSWER_BYTES = 2 * 1024 * 1024
/** The system takes as much at once, and sends it out of our sight. */
const MOST_UNSEEN_BYTES = 4 * 1024 * 1024
/** 32 kbit/s: on many a weak line, speech takes more than it leaves. */
const SLOWEST_BYTES_PER_MS = 4

export type Body = { length: number; pieces(): AsyncIterable<Uint8Array> }
type HttpRequest = {
  method?: 'GET' | 'POST'
  headers?: Record<string, string>
  body?: Body
  /** Without any byte in either direction for so long, it fails. A slow line has more time for what nobody sees go. */
  timeoutMs?: number
  signal?: AbortSignal
}
export type HttpAnswer = { status: number; headers: http.IncomingHttpHeaders; text: string }

/** Follows no redirect. The body goes in pieces, as fast as the line takes them. */
export async function httpRequest(url: URL, asked: HttpRequest): Promise<HttpAnswer> {
  const { method = 'GET', headers = {}, body, timeoutMs = REQUEST_IDLE_TIMEOUT_MS, signal } = asked
  const unseenMs = Math.min(body?.length ?? 0, MOST_UNSEEN_BYTES) / SLOWEST_BYTES_PER_MS
  const { request: open } = url.protocol === 'http:' ? http : https
  const request = open(url, {
    method,
    headers: { ...headers, ...(body && { 'Content-Length': body.length }) },
    timeout: timeoutMs + unseenMs,
    agent: false,
    signal,
  })
  request.on('timeout', () => request.destroy(new Error('request timed out')))
  const answered = new Promise<HttpAnswer>((resolve, reject) => {
    request.on('error', reject)
    request.on('response', (response) => {
      const { statusCode = 0, headers } = response
      readText(response).then((text) => resolve({ status: statusCode, headers, text }), reject)
    })
  })
  // Who refuses a report may answer before all of it has come. The answer then says more than the broken line.
  pipeline(Readable.from(body?.pieces() ?? []), request).catch((error) => request.destroy(error))
  return answered
}

async function readText(response: http.IncomingMessage): Promise<string> {
  const pieces: Buffer[] = []
  let size = 0
  for await (const piece of response) {
    size += piece.length
    if (size > MAX_ANSWER_BYTES) throw new Error('the answer is too long')
    pieces.push(piece)
  }
  return Buffer.concat(pieces).toString()
}

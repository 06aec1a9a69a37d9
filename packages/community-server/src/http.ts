import type { IncomingMessage, ServerResponse } from 'node:http'
import { isIP } from 'node:net'
import { pipeline, Readable } from 'node:stream'
import { addressOf, isLoopback } from '@brondal/serving/addresses.ts'
import type { ZodType } from 'zod'
import type { Community } from './community.ts'
import { Refusal } from './refusal.ts'
import { type Language, languageOf, type Say, sentencesIn } from './sentences.ts'

export type Ask = {
  community: Community
  method: string
  url: URL
  headers: IncomingMessage['headers']
  /** Empty for a form with files. Whoever takes one reads it from the request, straight to the disk. */
  body: string
  request: IncomingMessage
  /** Where the request comes from. */
  address: string
  language: Language
  say: Say
}
export type Answer = { status?: number; headers?: Record<string, string>; body?: string | Buffer | Readable }
export type Route = (ask: Ask) => Answer | Promise<Answer>

const MOST_BYTES = 64 * 1024
const READ_WITHIN_MS = 10_000

export async function readAsk(community: Community, request: IncomingMessage): Promise<Ask> {
  const language = languageOf(request.headers['accept-language'])
  const url = URL.parse(request.url ?? '/', 'http://localhost')
  if (!url) throw new Refusal('request.invalid')
  return {
    community,
    method: request.method ?? 'GET',
    url,
    headers: request.headers,
    body: isFormWithFiles(request) ? '' : await readBody(request),
    request,
    address: senderOf(community, request),
    language,
    say: sentencesIn(language),
  }
}

/**
 * This server itself speaks no https, so where people find it by that, a proxy on this computer asks for them. The last
 * address that it names is the one that it has seen.
 */
function senderOf({ url }: Community, { socket, headers }: IncomingMessage): string {
  const address = addressOf(socket)
  const named = String(headers['x-forwarded-for'] ?? '')
    .split(',')
    .at(-1)!
    .trim()
  const isOfProxy = url.startsWith('https:') && isLoopback(address) && isIP(named) > 0
  return isOfProxy ? addressOf({ remoteAddress: named }) : address
}

/** Browsers tell whose page sends a form. With logins, any other one could use up what its readers have left of them. */
export function mustBeOwnPage({ community, method, headers }: Ask): void {
  const { origin, host, 'sec-fetch-site': site } = headers
  // Behind some proxies they keep the name of the page to themselves, but say that it is ours.
  if (method === 'GET' || origin === undefined || site === 'same-origin') return
  const page = URL.parse(origin)?.host
  if (!page || ![host, URL.parse(community.url)?.host].includes(page))
    throw new Refusal('request.invalid', undefined, 403)
}

export function json(value: unknown, status = 200): Answer {
  return {
    status,
    headers: { 'Content-Type': 'application/json', 'Cache-Control': 'no-store' },
    body: Buffer.from(JSON.stringify(value)),
  }
}

/** For long answers: all who ask at the same moment share one, and nobody else waits until each has their own. */
export function madeOnce<Made>(make: (community: Community) => Made): (community: Community) => Made {
  const made = new WeakMap<Community, Made>()
  return (community) => {
    if (!made.has(community)) {
      made.set(community, make(community))
      setImmediate(() => made.delete(community))
    }
    return made.get(community)!
  }
}

export function send(response: ServerResponse, { status = 200, headers, body }: Answer): void {
  response.writeHead(status, { 'X-Content-Type-Options': 'nosniff', ...headers })
  // Who hangs up in the midst of a file has all that they want.
  if (body instanceof Readable) pipeline(body, response, () => {})
  else response.end(body)
}

/** Web pages of others cannot send this type, so nothing in a browser can pretend to be a client or a server. */
export function readJson<Value>({ headers, body }: Ask, record: ZodType<Value>): Value {
  const isJson = headers['content-type']?.startsWith('application/json')
  const read = record.safeParse(isJson ? parsed(body) : undefined)
  if (!read.success) throw new Refusal('request.invalid')
  return read.data
}

export function authKeyOf({ headers }: Ask): string {
  return String(headers['x-forum-auth'] ?? '')
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

const isFormWithFiles = ({ headers }: IncomingMessage) =>
  headers['content-type']?.startsWith('multipart/form-data') ?? false

async function readBody(request: IncomingMessage): Promise<string> {
  const chunks: Buffer[] = []
  let size = 0
  const late = setTimeout(() => request.destroy(), READ_WITHIN_MS)
  try {
    for await (const chunk of request) {
      size += chunk.length
      if (size > MOST_BYTES) throw new Refusal('request.invalid', undefined, 413)
      chunks.push(chunk)
    }
  } finally {
    clearTimeout(late)
  }
  return Buffer.concat(chunks).toString()
}

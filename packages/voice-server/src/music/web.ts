import { once } from 'node:events'
import http, { type IncomingMessage } from 'node:http'
import https from 'node:https'
import { connect, isIP, type LookupFunction, type Socket } from 'node:net'
import { connect as connectTls } from 'node:tls'
import { innerNetworks } from '@brondal/shared/connect/inner-networks.ts'
import { addressesOf } from '@brondal/shared/connect/look-up.ts'
import { isPublicName } from '@brondal/shared/connect/public-name.ts'
import { Refusal } from '../errors.ts'

const MOST_REDIRECTS = 5

type WebOptions = {
  /** Whether it may lead to this computer and those beside it. */
  mayBePrivate: boolean
  fromByte: number
  signal: AbortSignal
}

/** What stands at an address that somebody has typed. */
export async function fetchFromWeb(address: string, options: WebOptions): Promise<IncomingMessage> {
  let url = readUrl(address)
  for (let redirects = 0; redirects <= MOST_REDIRECTS; redirects += 1) {
    const response = await get(url, options).catch((error: NodeJS.ErrnoException) => {
      throw new Refusal(error.code === 'ERR_IP_BLOCKED' ? 'songAddressForbidden' : 'songUnreachable')
    })
    const { statusCode = 0, headers } = response
    if (statusCode === 200 || statusCode === 206) return response
    response.destroy()
    const isRedirect = statusCode >= 300 && statusCode < 400 && headers.location
    if (!isRedirect) throw new Refusal('songUnreachable', { extra: statusCode })
    url = readUrl(headers.location!, url)
  }
  throw new Refusal('songUnreachable')
}

function readUrl(text: string, base?: URL): URL {
  const url = URL.parse(text, base?.href)
  if (!url || !/^https?:$/.test(url.protocol)) throw new Refusal('songUnreachable')
  return url
}

async function get(url: URL, { mayBePrivate, fromByte, signal }: WebOptions): Promise<IncomingMessage> {
  const isEncrypted = url.protocol === 'https:'
  const host = url.hostname.replace(/^\[|\]$/g, '')
  const port = Number(url.port) || (isEncrypted ? 443 : 80)
  const lookup: LookupFunction = async (_host, _options, found) => {
    const addresses = await addressesOf(host, mayBePrivate).catch(() => [])
    const code = mayBePrivate || isPublicName(host) ? 'ENOTFOUND' : 'ERR_IP_BLOCKED'
    found(
      addresses.length > 0 ? null : Object.assign(new Error(`${host} leads nowhere`), { code }),
      addresses.map((address) => ({ address, family: isIP(address) })),
    )
  }
  // It judges each address that the name leads to, right before the connection.
  const socket = connect({ host, port, lookup, ...(!mayBePrivate && { blockList: innerNetworks() }) })
  signal.addEventListener('abort', () => socket.destroy())
  // Whoever waits for something hears of them.
  socket.on('error', () => {})
  await once(socket, 'connect', { signal })
  const request = (isEncrypted ? https : http).get(url, {
    signal,
    createConnection: () => (isEncrypted ? encrypt(socket, host) : socket),
    headers: {
      'user-agent': 'Music bot',
      'accept-encoding': 'identity',
      // Stations then tell in between what they play.
      'icy-metadata': '1',
      ...(fromByte > 0 && { range: `bytes=${fromByte}-` }),
    },
  })
  request.on('error', () => {})
  const [response] = (await once(request, 'response', { signal })) as [IncomingMessage]
  response.on('error', () => {})
  return response
}

const encrypt = (socket: Socket, host: string) =>
  connectTls({ socket, host, servername: isIP(host) ? '' : host })

import { once } from 'node:events'
import http, { type IncomingMessage } from 'node:http'
import https from 'node:https'
import { BlockList, connect, isIP, type Socket } from 'node:net'
import { networkInterfaces } from 'node:os'
import { connect as connectTls } from 'node:tls'
import { Refusal } from '../errors.ts'

const MOST_REDIRECTS = 5

/** Where any server finds itself, its neighbours, or nobody. */
const PRIVATE_NETS =
  '0.0.0.0/8 10.0.0.0/8 100.64.0.0/10 127.0.0.0/8 169.254.0.0/16 172.16.0.0/12 192.0.0.0/24 192.168.0.0/16 ' +
  '198.18.0.0/15 224.0.0.0/3 ::/96 64:ff9b::/96 64:ff9b:1::/48 2002::/16 fc00::/7 fe80::/10 ff00::/8'

/** Also a public address is inside, where it is this server's own: no firewall stands in between. */
function ownNetworks(): BlockList {
  const own = Object.values(networkInterfaces()).flatMap((addresses) => addresses ?? [])
  const list = new BlockList()
  for (const net of [...PRIVATE_NETS.split(' '), ...own.flatMap(({ cidr }) => cidr ?? [])]) {
    const [address, bits] = net.split('/') as [string, string]
    list.addSubnet(address, Number(bits), isIP(address) === 4 ? 'ipv4' : 'ipv6')
  }
  return list
}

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
  // It judges each address that the name leads to, right before the connection.
  const socket = connect({ host, port, ...(!mayBePrivate && { blockList: ownNetworks() }) })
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

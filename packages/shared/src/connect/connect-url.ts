import type { ConnectUrlInfo } from './records.ts'

export type { ConnectUrlInfo }

/** Installed builds open URLs of these schemes. */
export const CONNECT_PROTOCOL_SCHEMES = ['bdl2server', 'brd2server', 'vavevoved']

/** What a text begins with when it is a connect URL. */
export const CONNECT_SCHEMES = [...CONNECT_PROTOCOL_SCHEMES, 'vadoredud', 'ts3server'].map(
  (scheme) => `${scheme}:`,
)

function isConnectUrl(text: string): boolean {
  const url = text.trim().toLowerCase()
  return CONNECT_SCHEMES.some((scheme) => url.startsWith(scheme))
}

export function findConnectUrls(args: string[]): string[] {
  return args.filter(isConnectUrl)
}

export function parseConnectUrl(text: string): ConnectUrlInfo | null {
  const raw = withoutWebServer(text.trim())
  if (!isConnectUrl(raw)) return null
  const url = parseServerUrl(encodePlusInQuery(raw))
  const address = url && serverAddressOf(url)
  if (!url || !address) return null
  const channelId = firstParam(url, ['cid', 'channelid', 'channel_id'])
  return {
    address,
    password: firstParam(url, ['password', 'serverpassword', 'server_password']),
    channelPassword: firstParam(url, ['channelpassword', 'channel_password', 'cpw']),
    defaultChannel:
      firstParam(url, ['channel', 'channelname', 'channel_name']) ?? (channelId && `/${channelId}`),
    nickname: firstParam(url, ['nickname', 'nick']),
    privilegeKey: firstParam(url, ['token', 'privilegekey', 'privilege_key']),
    raw,
  }
}

/** An invitation by a web link names the server in its path. */
function withoutWebServer(text: string): string {
  const [, server, query = ''] = /^https?:\/\/[^/]+\/s\/([^/?#]+)\/?(\?.*)?$/i.exec(text) ?? []
  return server ? `bdl2server://${server.replace(/%5b|%5d|%3a/gi, decodeURIComponent)}${query}` : text
}

/** The host of any URL with its port, which may also stand in the query. Empty without a host. */
export function serverAddressOf(url: URL): string {
  const host = serverHostOf(url)
  const port = url.port || firstParam(url, ['port'])
  return host && port ? `${host}:${port}` : host
}

// Only web schemes turn an umlaut host into the form that names are looked up by. Others percent-encode it.
function serverHostOf({ hostname }: URL): string {
  return (hostname.includes('%') && URL.parse(`https://${hostname}`)?.hostname) || hostname.trim()
}

function parseServerUrl(text: string): URL | null {
  const [, rest] = /:\/\/(.*)$/s.exec(text) ?? []
  return URL.parse(text) ?? (rest === undefined ? null : URL.parse(`https://${rest}`))
}

/** Queries read a plus as a blank, but passwords and keys hold real ones. */
function encodePlusInQuery(url: string): string {
  return url.replace(/\?[^#]*/, (query) => query.replaceAll('+', '%2B'))
}

function firstParam(url: URL, keys: string[]): string | undefined {
  return keys.map((key) => url.searchParams.get(key)?.trim()).find((value) => value)
}

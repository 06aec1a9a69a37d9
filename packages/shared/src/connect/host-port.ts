import { parseConnectUrl, serverAddressOf } from './connect-url.ts'

export const DEFAULT_VOICE_PORT = 9987

export type HostPort = { host: string; port?: number }

/** An address as people type it. An IPv6 host needs brackets only before a port, and stands here without them. */
export function splitHostPort(address: string): HostPort {
  const text = address.trim()
  if (isIPv6(text)) return { host: text, port: undefined }
  const [, host, port] =
    /^\[([^\]]+)\](?:\s*:\s*(\d*))?$/.exec(text) ??
    /^(.+):\s*(\d+)$/.exec(text) ??
    /^([^:]+):$/.exec(text) ??
    []
  return { host: (host ?? text).trim(), port: port ? Number(port) : undefined }
}

/** Whether a text is an IPv6 address, without brackets. It may name the network card that leads there. */
function isIPv6(text: string): boolean {
  const [, address = ''] = /^([\da-f:.]+)(?:%[\w.-]+)?$/i.exec(text) ?? []
  // Pages have nothing else that knows all the ways to write one.
  return address.includes(':') && URL.canParse(`http://[${address}]`)
}

export function joinHostPort({ host, port }: HostPort): string {
  const whole = host.includes(':') ? `[${host}]` : host
  return port === undefined ? whole : `${whole}:${port}`
}

/** A server's address, whether people gave it plainly or within a URL. */
export function normalizeAddress(address: string): string {
  const text = address.trim()
  const asked = parseConnectUrl(text)
  if (asked) return asked.address
  const url = text.includes('://') ? URL.parse(text) : null
  return (url && serverAddressOf(url)) || text
}

/** The same text for every way to write one server, or an empty one without an address. */
export function connectionHostKey(address: string | null | undefined): string {
  const { host, port } = splitHostPort(normalizeAddress(address ?? '').toLowerCase())
  return joinHostPort({ host, port: port === DEFAULT_VOICE_PORT ? undefined : port })
}

export function connectionLogHost(address: string): string {
  return loggableServer(address).host
}

export function connectionLogTarget(address: string): string {
  const { host, port = DEFAULT_VOICE_PORT } = loggableServer(address)
  return host && joinHostPort({ host, port })
}

// The query of a connect URL can hold passwords, and one that does not parse is still whole here.
function loggableServer(address: string): HostPort {
  return splitHostPort(normalizeAddress(address).replace(/\?.*$/s, ''))
}

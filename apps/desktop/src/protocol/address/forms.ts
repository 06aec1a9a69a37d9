import { DEFAULT_VOICE_PORT, joinHostPort, splitHostPort } from '@brondal/shared/connect/host-port.ts'

export type ResolvedServerAddress = {
  /** Host and port; an IPv6 host stands in brackets. */
  addr: string
  source: 'DNS SRV' | 'SRV' | 'TSDNS-SRV' | 'TSDNS-Direct' | 'Direct'
  /** 1970 for an address that stays good. */
  expiry: Date
}

/** The port that someone typed, as long as it is one that can exist. */
export function getExplicitVoicePort(address: string): number | undefined {
  const { port = 0 } = splitHostPort(address)
  return port >= 1 && port <= 65_535 ? port : undefined
}

/** Any digits count as a port here: a mistyped port must fail, and not lead to another server. */
export function ensureVoicePort(address: string): string {
  const { host, port = DEFAULT_VOICE_PORT } = splitHostPort(address)
  return host && joinHostPort({ host, port })
}

/** The name to look up for an address, unless the address already says where its server is. */
export function getSrvHost(address: string): string | undefined {
  const text = address.trim()
  const isPlace = isLiteralIpHost(splitHostPort(text).host) || getExplicitVoicePort(text) !== undefined
  return text === '' || isPlace ? undefined : withoutRootDot(text)
}

export function isLiteralIpHost(host: string): boolean {
  return host.includes(':') || /^\d{1,3}(\.\d{1,3}){3}$/.test(host)
}

/** DNS ends a full name with a dot, which nobody else expects. */
export function withoutRootDot(name: string): string {
  return name.replace(/\.$/, '')
}

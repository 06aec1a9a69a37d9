import { type OwnFolders, type OwnPattern, ownPatterns } from './paths.ts'

/** What one report knows of the places and devices that it names. The same one has the same token in all of its files. */
export type RedactionContext = {
  own: OwnPattern[]
  /** By address, in lower case. */
  ips: Map<string, string>
  /** By host, in lower case. */
  servers: Map<string, string>
  /** By id or name, in lower case. */
  devices: Map<string, string>
}

export function createRedactionContext(own: OwnFolders): RedactionContext {
  return { own: ownPatterns(own), ips: new Map(), servers: new Map(), devices: new Map() }
}

export const ipToken = ({ ips }: RedactionContext, address: string) => stableToken(ips, 'ip', address)
export const serverNameToken = ({ servers }: RedactionContext, host: string) =>
  stableToken(servers, 'server', host)
export const deviceToken = ({ devices }: RedactionContext, device: string) =>
  stableToken(devices, 'device', device)

function stableToken(known: Map<string, string>, kind: string, value: string): string {
  const name = value.toLowerCase()
  const token = known.get(name) ?? `<${kind}-${known.size + 1}>`
  known.set(name, token)
  return token
}

import { isIPv6 } from 'node:net'
import { connectionHostKey, normalizeAddress, splitHostPort } from '@brondal/shared/connect/host-port.ts'
import { Failure } from '../../i18n/failure.ts'
import type { Session } from '../session.ts'

export { isLiteralIpHost } from '../../protocol/address/forms.ts'

/**
 * Refuses what can be no server's address before anybody is asked for it. Without a host, one would connect to one's
 * own computer, and what is left of a connect URL that names no server may hold passwords.
 */
export function mustBeAddress(address: string): void {
  const { host } = splitHostPort(normalizeAddress(address))
  if (host === '') throw new Failure('connect.errorAddressRequired')
  if (!isServerHost(host)) throw new Failure('connectFailure.noAddress')
}

export function isServerHost(host: string): boolean {
  return host !== '' && !/[/?#@]/.test(host) && (!host.includes(':') || isIPv6(host))
}

/** Under this, things are kept that a server has sent. It may claim the unique id of another one. */
export const serverKeyOf = ({ model }: Pick<Session, 'model'>): string =>
  connectionHostKey(model.connectedAddress)

/** An address as the pages and the log may have it: a connect URL can hold passwords and privilege keys. */
export function showableAddress(address: string): string {
  return isPlain(address) ? address : normalizeAddress(address).replace(/\?.*$/s, '')
}

// Even a URL without "//", which names no server, can bring a password along.
const isPlain = (address: string) => !/:\/\/|\?/.test(address)

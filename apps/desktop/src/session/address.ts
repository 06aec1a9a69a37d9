import { normalizeAddress } from '@brondal/shared/connect/host-port.ts'

export { isLiteralIpHost } from '../protocol/address/forms.ts'

/** An address as the pages and the log may have it: a connect URL can hold passwords and privilege keys. */
export function showableAddress(address: string): string {
  return isPlain(address) ? address : normalizeAddress(address).replace(/\?.*$/s, '')
}

// Even a URL without "//", which names no server, can bring a password along.
const isPlain = (address: string) => !/:\/\/|\?/.test(address)

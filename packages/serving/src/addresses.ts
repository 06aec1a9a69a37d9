import { isIP, type Socket } from 'node:net'

/** Where a connection comes from. An IPv4 address has its own form, also when it arrives over IPv6. */
export function addressOf({ remoteAddress = '' }: Pick<Socket, 'remoteAddress'>): string {
  return remoteAddress.replace(/^::ffff:/, '')
}

/** On the server's own computer everyone shares one address: a ban of it would shut out its owner. */
export function bannableAddress(address: string): string | undefined {
  return isIP(address) && !isLoopback(address) ? address : undefined
}

export function isLoopback(address: string): boolean {
  return address === '::1' || address === 'localhost' || address.startsWith('127.')
}

import { isIP, type Socket } from 'node:net'

/** Where a connection comes from. An IPv4 address has its own form, also when it arrives over IPv6. */
export function addressOf({ remoteAddress = '' }: Pick<Socket, 'remoteAddress'>): string {
  return remoteAddress.replace(/^::ffff:/, '')
}

/**
 * What counts as one address wherever strangers are counted. Of an IPv6 address that is the first half, since every
 * household may choose the second half as it likes.
 */
export function networkOf(address: string): string {
  if (!address.includes(':')) return address
  const [front = [], back = []] = address.split('::').map((part) => part.split(':').filter(Boolean))
  const zeros = Array.from({ length: 8 - front.length - back.length }, () => '0')
  return [...front, ...zeros, ...back].slice(0, 4).join(':')
}

/** On the server's own computer everyone shares one address: a ban of it would shut out its owner. */
export function bannableAddress(address: string): string | undefined {
  return isIP(address) && !isLoopback(address) ? address : undefined
}

export function isLoopback(address: string): boolean {
  return address === '::1' || address === 'localhost' || address.startsWith('127.')
}

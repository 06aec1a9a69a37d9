import { createSocket } from 'node:dgram'
import os from 'node:os'

export const LOOK_EVERY_MS = 250

/**
 * The computer's own addresses in the networks that it is in. Without any, it is in none. Those that every computer gives
 * itself lead nowhere.
 */
export function networkAddresses(): string[] {
  try {
    return Object.values(os.networkInterfaces())
      .flatMap((addresses = []) => addresses)
      .filter(({ internal, address }) => !internal && !/^(?:fe[89ab].:|169\.254\.)/i.test(address))
      .map(({ address }) => address)
      .sort()
  } catch {
    // Some sandboxes keep them to themselves.
    return []
  }
}

/** From which of its own addresses the computer reaches another one now. Empty without a way there. Nothing is sent. */
export function ownAddressTowards(address: string, port: number): string {
  const socket = createSocket(address.includes(':') ? 'udp6' : 'udp4')
  try {
    socket.connectSync(port, address)
    return socket.address().address
  } catch {
    return ''
  } finally {
    socket.close()
  }
}

/** Tells when the computer is in another network, and has had a moment to find its ways there. */
export function watchNetwork(changed: () => void): () => void {
  let known = networkAddresses().join()
  let isNew = false
  const timer = setInterval(() => {
    const current = networkAddresses().join()
    if (current === known && isNew && current !== '') changed()
    isNew = current !== known || (isNew && current === '')
    known = current
  }, LOOK_EVERY_MS)
  return () => clearInterval(timer)
}

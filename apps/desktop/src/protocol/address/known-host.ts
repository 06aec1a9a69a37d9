import { lookup } from 'node:dns/promises'
import { normalizeAddress, splitHostPort } from '@brondal/shared/connect/host-port.ts'
import { findConnectTarget } from '../connect-target.ts'
import { ServerAddressResolver } from './resolver.ts'

/** Whether an address as people type it leads to any computer. */
export async function isKnownHost(address: string): Promise<boolean> {
  const typed = normalizeAddress(address)
  if (await isFound(splitHostPort(typed).host)) return true
  // Many names only stand for a server, and for no computer of their own.
  const { host } = await findConnectTarget(typed, new ServerAddressResolver())
  return isFound(host)
}

const isFound = (host: string) =>
  lookup(host).then(
    () => true,
    () => false,
  )

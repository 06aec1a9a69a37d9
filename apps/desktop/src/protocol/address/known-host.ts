import { lookup } from 'node:dns/promises'
import { ServerAddressResolver } from './resolver.ts'

/** Whether a name without a port leads to any computer. */
export async function isKnownHost(name: string): Promise<boolean> {
  const found = await new ServerAddressResolver().resolve(name)
  if (found.some(({ source }) => source !== 'Direct')) return true
  return lookup(name).then(
    () => true,
    () => false,
  )
}

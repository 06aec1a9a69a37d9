import { DEFAULT_VOICE_PORT, splitHostPort } from '@brondal/shared/connect/host-port.ts'
import { getExplicitVoicePort } from './address/forms.ts'
import type { NativeClientOptions } from './client-options.ts'

export type ConnectTarget = { host: string; port: number }

/** Where to connect for an address as people type it. */
export async function findConnectTarget(
  address: string,
  resolver: NativeClientOptions['resolver'],
): Promise<ConnectTarget> {
  if (!resolver || getExplicitVoicePort(address)) return splitAddress(address)
  // Without an answer the address may still be one that the system knows.
  const found = await resolver.resolve(address).catch(() => [])
  return splitAddress(found[0]?.addr ?? address)
}

function splitAddress(address: string): ConnectTarget {
  const { host, port } = splitHostPort(address)
  return { host, port: port || DEFAULT_VOICE_PORT }
}

import { loadNativeConnection } from '@brondal/native-bridge/load.ts'
import { normalizeAddress } from '@brondal/shared/connect/host-port.ts'
import { ServerAddressResolver } from './address/resolver.ts'
import { findConnectTargets, reachFirst } from './connect-target.ts'
import { loadFailure } from './module-errors.ts'
import { closeLink, openLink } from './server-link.ts'
import { unlessAborted } from './unless-aborted.ts'

/** Fails, with the reason in words, unless a voice server answers at an address as people type it. */
export async function knock(address: string, signal: AbortSignal): Promise<void> {
  const loaded = loadNativeConnection()
  if (!loaded.ok) throw loadFailure(loaded)
  const find = () => findConnectTargets(normalizeAddress(address), new ServerAddressResolver())
  await reachFirst(await unlessAborted(signal, find), signal, async (target, timeoutMs) => {
    const connection = loaded.module.spawn_server_connection()
    try {
      await openLink(connection, target, timeoutMs, '', signal)
    } finally {
      // Nobody has to wait until it has gone.
      void closeLink(loaded.module, connection, '')
    }
  })
}

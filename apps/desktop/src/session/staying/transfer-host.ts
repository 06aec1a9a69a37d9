import { isIP } from 'node:net'
import { normalizeAddress, splitHostPort } from '@brondal/shared/connect/host-port.ts'
import { isInner } from '@brondal/shared/connect/inner-networks.ts'
import { Failure } from '../../i18n/failure.ts'
import type { Session } from '../session.ts'

/**
 * The machine that a transfer goes to. A server may name another one on the internet, but none that only we can reach:
 * it would learn of people's routers and of what else runs at home.
 */
export function resolveFileTransferHost({ model }: Session, { host: named }: { host: string }): string {
  const { host: asked } = splitHostPort(normalizeAddress(model.connectedAddress))
  const connected = model.client?.getResolvedHost() || asked
  if (!connected) throw new Failure('fileTransfer.noHost')
  return isIP(named) !== 0 && !isInner(named) ? named : connected
}

import { BlockList, isIP } from 'node:net'
import { normalizeAddress, splitHostPort } from '@brondal/shared/connect/host-port.ts'
import { Failure } from '../i18n/failure.ts'
import type { Session } from './session.ts'

/**
 * The machine that a transfer goes to. A server may name one beside its own, but none that only we can reach: what a
 * transfer begins with are words of the server's choice.
 */
export function resolveFileTransferHost({ model }: Session, { host: named }: { host: string }): string {
  const { host: asked } = splitHostPort(normalizeAddress(model.connectedAddress))
  const connected = model.client?.getResolvedHost() || asked
  if (!connected) throw new Failure('fileTransfer.noHost')
  const isMeant = isIP(named) !== 0 && !isIn(ANYWHERE, named)
  return isMeant && (!isIn(INNER, named) || isIn(INNER, connected)) ? named : connected
}

/** Servers that listen on all of their addresses name none. */
const ANYWHERE = networks('0.0.0.0/8', '::/128')
const INNER = networks(
  ...['127.0.0.0/8', '10.0.0.0/8', '172.16.0.0/12', '192.168.0.0/16', '169.254.0.0/16', '100.64.0.0/10'],
  ...['::1/128', 'fc00::/7', 'fe80::/10'],
)

function networks(...all: string[]): BlockList {
  const list = new BlockList()
  for (const network of all) {
    const [address = '', prefix] = network.split('/')
    list.addSubnet(address, Number(prefix), familyOf(address))
  }
  return list
}

function isIn(list: BlockList, host: string): boolean {
  return isIP(host) !== 0 && list.check(host, familyOf(host))
}

function familyOf(address: string): 'ipv4' | 'ipv6' {
  return isIP(address) === 6 ? 'ipv6' : 'ipv4'
}

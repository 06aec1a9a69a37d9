import { BlockList, isIP } from 'node:net'
import { normalizeAddress, splitHostPort } from '@brondal/shared/connect/host-port.ts'
import { Failure } from '../i18n/failure.ts'
import type { Session } from './session.ts'

/**
 * The machine that a transfer goes to. A server may name another one on the internet, but none that only we can reach:
 * it would learn of people's routers and of what else runs at home.
 */
export function resolveFileTransferHost({ model }: Session, { host: named }: { host: string }): string {
  const { host: asked } = splitHostPort(normalizeAddress(model.connectedAddress))
  const connected = model.client?.getResolvedHost() || asked
  if (!connected) throw new Failure('fileTransfer.noHost')
  return isIP(named) !== 0 && !isIn(INNER, named) ? named : connected
}

/** Where else in the house, or on this computer. Servers that listen on all of their addresses name the first of these. */
const INNER = networks(
  ...[
    '0.0.0.0/8',
    '127.0.0.0/8',
    '10.0.0.0/8',
    '172.16.0.0/12',
    '192.168.0.0/16',
    '169.254.0.0/16',
    '100.64.0.0/10',
  ],
  ...['fc00::/7', 'fe80::/10'],
  // Any IPv4 address can hide in these.
  ...['::/96', '64:ff9b::/32', '2002::/16'],
)

function networks(...all: string[]): BlockList {
  const list = new BlockList()
  for (const network of all) {
    const [address = '', prefix] = network.split('/')
    list.addSubnet(address, Number(prefix), familyOf(address))
  }
  return list
}

const isIn = (list: BlockList, host: string) => list.check(host, familyOf(host))

function familyOf(address: string): 'ipv4' | 'ipv6' {
  return isIP(address) === 6 ? 'ipv6' : 'ipv4'
}

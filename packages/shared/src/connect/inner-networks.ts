import { BlockList, isIP } from 'node:net'
import { networkInterfaces } from 'node:os'

/** Where every computer finds itself, its neighbours, or nobody. In some of them, any IPv4 address can hide. */
const ANYWHERE = [
  ...['0.0.0.0/8', '10.0.0.0/8', '100.64.0.0/10', '127.0.0.0/8', '169.254.0.0/16', '172.16.0.0/12'],
  ...['192.0.0.0/24', '192.168.0.0/16', '198.18.0.0/15', '224.0.0.0/3'],
  ...['::/96', '64:ff9b::/32', '2002::/16', 'fc00::/7', 'fe80::/10', 'ff00::/8'],
]

/**
 * What only this computer and its neighbours reach. Strangers who name an address there would have us knock at routers
 * and at what else runs at home. Also a public address is inside where it is one of our own networks: no firewall stands
 * in between.
 */
export function innerNetworks(): BlockList {
  const own = Object.values(networkInterfaces()).flatMap((addresses) => addresses ?? [])
  const list = new BlockList()
  for (const network of [...ANYWHERE, ...own.flatMap(({ cidr }) => cidr ?? [])]) {
    const [address = '', bits] = network.split('/')
    list.addSubnet(address, Number(bits), familyOf(address))
  }
  return list
}

export const isInner = (address: string): boolean => innerNetworks().check(address, familyOf(address))

const familyOf = (address: string) => (isIP(address) === 6 ? 'ipv6' : 'ipv4')

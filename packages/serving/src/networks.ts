import { type Budget, createBudgets } from '@brondal/shared/budget.ts'

export type Network = {
  name: string
  /** How many times the usual amount all who are in it have together. */
  times: number
}

/**
 * What somebody counts as wherever strangers are counted, by their address or by the name of their network; the closest
 * one comes first. One IPv6 line often has 256 networks for itself (/56). Some have 256 times as many (/48), which
 * elsewhere is a whole street. Whoever counts alone, by a name without a colon, shares with nobody.
 */
export function networksOf(address: string): [closest: Network, ...wider: Network[]] {
  if (!address.includes(':')) return [{ name: address, times: 1 }]
  const groups = address.split(':')
  const gap = groups.indexOf('')
  if (gap >= 0) groups.splice(gap, 1, ...Array<string>(9 - groups.length).fill('0'))
  const [first, second, third, fourth = 0] = groups.map((group) => Number.parseInt(group, 16) || 0)
  const street = [first, second, third].map((group) => group!.toString(16)).join(':')
  return [
    { name: `${street}:${(fourth & 0xff00).toString(16)}`, times: 1 },
    { name: street, times: 3 },
  ]
}

/** Whether somebody goes by this name as part of a network. Unique ids have neither dots nor colons. */
export const isNetwork = (name: string): boolean => /[.:]/.test(name)

export const networkOf = (address: string): string => networksOf(address)[0].name

/** Who else is in each of somebody's networks. */
export function neighboursOf<Other>(
  networks: Network[],
  others: Other[],
  networksOfOther: (other: Other) => Network[],
): { neighbours: Other[]; times: number }[] {
  const known = others.map((other) => ({ other, names: networksOfOther(other).map(({ name }) => name) }))
  return networks.map(({ name, times }) => ({
    neighbours: known.filter(({ names }) => names.includes(name)).map(({ other }) => other),
    times,
  }))
}

/** A budget for everyone, which those in the same network share. */
export function createNetworkBudgets(most: number, perSecond: number): (address: string) => Budget {
  const budgetOf = createBudgets(most, perSecond)
  return (address) => {
    const shared = networksOf(address).map(({ name, times }) => ({ budget: budgetOf(name), times }))
    const left = () => Math.min(...shared.map(({ budget, times }) => budget.left() * times))
    return {
      left,
      spend(price = 1) {
        if (left() < price) return false
        for (const { budget, times } of shared) budget.spend(price / times)
        return true
      },
    }
  }
}

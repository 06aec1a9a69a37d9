import { compareNames } from '../../i18n/compare-names.ts'
import type { ChannelEntry } from '../model/model.ts'

/**
 * Siblings as people see them. Each names the one directly before it, 0 for the first. While channels come, go and
 * move, that chain may be broken: whoever has lost their place stands at the end, with those who follow them.
 */
export function orderChannels(channels: ChannelEntry[]): ChannelEntry[] {
  if (channels.length < 2) return channels
  const ids = new Set(channels.map(({ id }) => id))
  const followers = Map.groupBy(channels, ({ order }) => (ids.has(order) ? order : 'nobody'))
  const leading = followers.get('nobody') ?? []
  const first = leading.find(({ order }) => order === 0n)

  // The next channel is always the last here. Of several that follow the same one, the latest stands closest to it.
  const waiting = leading.filter((channel) => channel !== first).reverse()
  if (first) waiting.push(first)
  const ordered = new Set<ChannelEntry>()
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    ordered.add(next)
    waiting.push(...(followers.get(next.id) ?? []))
  }

  const inCircles = channels.filter((channel) => !ordered.has(channel))
  return [...ordered, ...inCircles.sort(byOrderAndName)]
}

function byOrderAndName(left: ChannelEntry, right: ChannelEntry): number {
  return Number(left.order - right.order) || compareNames(left.name, right.name)
}

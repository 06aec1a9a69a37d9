import { WeighedMap } from './weighed-map.ts'

/** More than all channels that a server may tell of (`kept-limit.ts`) ever have. */
const MOST_PLACES = 100_000

type Placed = { parentID: bigint; order: bigint }

/**
 * Channels by id, in the order of their arrival. Each channel names the sibling before it. This map also knows the
 * way back, so that moving many channels of a large server needs no search through all of them each time.
 */
export class ChannelMap<Channel extends Placed> extends WeighedMap<bigint, Channel> {
  readonly #followers = new Map<string, Set<bigint>>()
  readonly #arrivals = new Map<bigint, number>()
  #arrived = 0

  /** The channel that stands directly after `order` below a parent. Of several, the one that arrived first. */
  follower(parentID: bigint, order: bigint, except: bigint): Channel | undefined {
    let first: bigint | undefined
    for (const id of this.#followers.get(placeOf({ parentID, order })) ?? []) {
      const isEarlier = first === undefined || this.#arrivals.get(id)! < this.#arrivals.get(first)!
      if (id !== except && isEarlier) first = id
    }
    return first === undefined ? undefined : this.get(first)
  }

  override set(id: bigint, channel: Channel): this {
    this.#leavePlace(id)
    const place = placeOf(channel)
    this.#followers.set(place, (this.#followers.get(place) ?? new Set()).add(id))
    if (!this.has(id)) this.#arrivals.set(id, this.#arrived++)
    return super.set(id, channel)
  }

  override delete(id: bigint): boolean {
    this.#leavePlace(id)
    this.#arrivals.delete(id)
    return super.delete(id)
  }

  override clear(): void {
    this.#followers.clear()
    this.#arrivals.clear()
    super.clear()
  }

  // An emptied place stays: a map whose keys come and go all the time gets slow. A server could name new ones for ever.
  #leavePlace(id: bigint): void {
    const channel = this.get(id)
    if (channel) this.#followers.get(placeOf(channel))?.delete(id)
    if (this.#followers.size <= MOST_PLACES) return
    for (const [place, ids] of this.#followers) if (ids.size === 0) this.#followers.delete(place)
  }
}

function placeOf({ parentID, order }: Placed): string {
  return `${parentID}/${order}`
}

import { isNetwork, type Network, networksOf } from '@brondal/serving/networks.ts'
import { Refusal } from '../errors.ts'

const KINDS = ['files', 'pathCharacters', 'bytes'] as const
type Room = Record<(typeof KINDS)[number], number>

const SHARE_OF_AN_OWNER = 0.25
/** They come from as many networks as they like. So they also share, and leave a quarter to those with a group. */
const STRANGERS = { name: 'strangers', times: 3 }

/**
 * What there is room for, and what has been taken of it: by all together, and by each who has a share. Those are named
 * by their unique id or by their network.
 */
export function createRoom(most: Room) {
  const taken = newRoom()
  const takenBy = new Map<string, Room>()
  const sharesOf = (owner?: string): Network[] => {
    if (owner === undefined) return []
    return isNetwork(owner) ? [...networksOf(owner), STRANGERS] : networksOf(owner)
  }

  return {
    mustHave(more: Partial<Room>, owner?: string): void {
      for (const kind of KINDS) {
        const amount = more[kind] ?? 0
        if (amount <= 0) continue
        if (taken[kind] + amount > most[kind]) throw new Refusal('notEnoughSpace')
        for (const { name, times } of sharesOf(owner)) {
          const own = (takenBy.get(name)?.[kind] ?? 0) + amount
          if (own > most[kind] * SHARE_OF_AN_OWNER * times) throw new Refusal('shareUsedUp')
        }
      }
    },

    take(more: Partial<Room>, owner?: string): void {
      add(taken, more, 1)
      for (const { name } of sharesOf(owner)) {
        if (!takenBy.has(name)) takenBy.set(name, newRoom())
        add(takenBy.get(name)!, more, 1)
      }
    },

    giveBack(less: Partial<Room>, owner?: string): void {
      add(taken, less, -1)
      for (const { name } of sharesOf(owner)) {
        const own = takenBy.get(name)!
        add(own, less, -1)
        if (KINDS.every((kind) => own[kind] === 0)) takenBy.delete(name)
      }
    },
  }
}

function newRoom(): Room {
  return { files: 0, pathCharacters: 0, bytes: 0 }
}

function add(room: Room, amounts: Partial<Room>, times: 1 | -1): void {
  for (const kind of KINDS) room[kind] += times * (amounts[kind] ?? 0)
}

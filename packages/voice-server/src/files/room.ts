import { Refusal } from '../errors.ts'

const KINDS = ['files', 'pathCharacters', 'bytes'] as const
type Room = Record<(typeof KINDS)[number], number>

const SHARE_OF_AN_OWNER = 0.25

/** What there is room for, and what has been taken of it: by all together, and by each who has a share. */
export function createRoom(most: Room) {
  const taken = newRoom()
  const takenBy = new Map<string, Room>()

  return {
    mustHave(more: Partial<Room>, owner?: string): void {
      for (const kind of KINDS) {
        const amount = more[kind]
        if (amount === undefined) continue
        if (taken[kind] + amount > most[kind]) throw new Refusal('notEnoughSpace')
        if (owner === undefined) continue
        const own = (takenBy.get(owner)?.[kind] ?? 0) + amount
        if (own > most[kind] * SHARE_OF_AN_OWNER) throw new Refusal('shareUsedUp')
      }
    },

    take(more: Partial<Room>, owner?: string): void {
      add(taken, more, 1)
      if (owner === undefined) return
      if (!takenBy.has(owner)) takenBy.set(owner, newRoom())
      add(takenBy.get(owner)!, more, 1)
    },

    giveBack(less: Partial<Room>, owner?: string): void {
      add(taken, less, -1)
      if (owner === undefined) return
      const own = takenBy.get(owner)!
      add(own, less, -1)
      if (KINDS.every((kind) => own[kind] === 0)) takenBy.delete(owner)
    },
  }
}

function newRoom(): Room {
  return { files: 0, pathCharacters: 0, bytes: 0 }
}

function add(room: Room, amounts: Partial<Room>, times: 1 | -1): void {
  for (const kind of KINDS) room[kind] += times * (amounts[kind] ?? 0)
}

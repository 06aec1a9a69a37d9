import type { XDesktop } from './x-desktop.ts'

/** A screen as the RandR extension describes it. */
export type Monitor = {
  /** The number of its name. */
  name: number
  isPrimary: boolean
  x: number
  y: number
  width: number
  height: number
  /** All of it, as the X server has sent it. */
  description: Buffer
}

// The package does not know these requests.
const [GET_MONITORS, SET_MONITOR, DELETE_MONITOR] = [42, 43, 44]
const WORD = 4
const HEAD_BYTES = 24
const [PRIMARY_AT, AUTOMATIC_AT, OUTPUTS_AT] = [4, 5, 6]

export async function openMonitors({ client, root, ask }: XDesktop) {
  const randr = await ask<{ majorOpcode: number }>((callback) => client.require('randr', callback))
  if (!randr) throw new Error('The X server does not tell of its screens.')
  const { majorOpcode } = randr

  function request(kind: number, words: number[], description = Buffer.alloc(0)): void {
    const head = Buffer.alloc(WORD * (1 + words.length))
    head.writeUInt8(majorOpcode)
    head.writeUInt8(kind, 1)
    head.writeUInt16LE((head.length + description.length) / WORD, 2)
    words.forEach((word, at) => void head.writeUInt32LE(word, WORD * (1 + at)))
    client.seq_num++
    client.pack_stream.put(Buffer.concat([head, description]))
    client.pack_stream.submit()
  }

  return {
    async list(): Promise<Monitor[]> {
      const monitors = await ask<Monitor[]>((callback) => {
        const onlyActive = 1
        request(GET_MONITORS, [root, onlyActive])
        client.replies[client.seq_num] = [readMonitors, callback]
      })
      return monitors ?? []
    },

    /**
     * Calls a screen by another name. The X server takes no name of a cable: a screen that is given it has no name of
     * its own any more, and is called so. The primary one comes first in the list.
     */
    rename({ name, description }: Monitor, newName: number, isPrimary: boolean): void {
      const renamed = Buffer.from(description)
      renamed.writeUInt32LE(newName)
      renamed.writeUInt8(Number(isPrimary), PRIMARY_AT)
      renamed.writeUInt8(0, AUTOMATIC_AT)
      // No two have the same name. Where the old one is that of a cable, there is nothing to delete.
      request(DELETE_MONITOR, [root, name])
      request(SET_MONITOR, [root], renamed)
    },
  }
}

function readMonitors(reply: Buffer): Monitor[] {
  const monitors: Monitor[] = []
  const count = reply.readUInt32LE(WORD)
  for (let at = HEAD_BYTES; monitors.length < count; ) {
    const end = at + HEAD_BYTES + WORD * reply.readUInt16LE(at + OUTPUTS_AT)
    const description = Buffer.from(reply.subarray(at, end))
    monitors.push({
      name: description.readUInt32LE(),
      isPrimary: description.readUInt8(PRIMARY_AT) === 1,
      x: description.readInt16LE(8),
      y: description.readInt16LE(10),
      width: description.readUInt16LE(12),
      height: description.readUInt16LE(14),
      description,
    })
    at = end
  }
  return monitors
}

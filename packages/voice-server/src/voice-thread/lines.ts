import { addressOf } from '@brondal/serving/addresses.ts'
import { createNetworkBudgets } from '@brondal/serving/networks.ts'
import { LOOK_EVERY_MS } from '@brondal/voice-link/datagrams/line.ts'
import { type LineKeys, lineId } from '@brondal/voice-link/datagrams/seal.ts'
import type { Client } from './client.ts'
import type { LineFigures } from './messages.ts'

const MEASURE_EVERY_MS = 1000
/** Looking at a seal costs half as much as the datagram itself. */
const FORGED = { most: 1000, perSecond: 100 }

/** Whose datagrams are whose. Nothing happens here while nobody speaks. */
export function createLines(measured: (figures: LineFigures[]) => void, sendAll: () => void) {
  const owners = new Map<string, Client>()
  const ids = new Map<Client, string>()
  const watched = new Set<Client>()
  const counted = new Set<Client>()
  const forgeries = createNetworkBudgets(FORGED.most, FORGED.perSecond)
  let looking: NodeJS.Timeout | undefined
  let measuring: NodeJS.Timeout | undefined

  function look(): void {
    const now = performance.now()
    for (const client of watched) if (!client.line?.look(now)) watched.delete(client)
    sendAll()
    looking = watched.size > 0 ? setTimeout(look, LOOK_EVERY_MS) : undefined
  }

  function measure(): void {
    measuring = undefined
    measured([...counted].flatMap(({ line }) => line?.takeFigures() ?? []))
    counted.clear()
  }

  /** Something comes or goes by this line. */
  function watch(client: Client): void {
    watched.add(client)
    counted.add(client)
    if (!looking) looking = setTimeout(look, LOOK_EVERY_MS)
    if (!measuring) measuring = setTimeout(measure, MEASURE_EVERY_MS)
  }

  return {
    watch,
    add(client: Client, keys: LineKeys): void {
      const id = Buffer.from(keys.id).toString('latin1')
      ids.set(client, id)
      owners.set(id, client)
    },
    remove(client: Client): void {
      owners.delete(ids.get(client) ?? '')
      ids.delete(client)
    },

    /**
     * Everybody on the way can read an id, so only the seal shows whose a datagram is. From where many forged ones have
     * come, none are looked at any more, but for those of people who are known to be there.
     */
    receive(datagram: Buffer, from: { address: string; port: number }): void {
      const client = owners.get(lineId(datagram))
      if (!client?.line) return
      const forged = client.line.isAt(from)
        ? undefined
        : forgeries(addressOf({ remoteAddress: from.address }))
      if (forged && forged.left() < 1) return
      if (client.line.receive(datagram, from, performance.now())) watch(client)
      else forged?.spend()
    },
  }
}

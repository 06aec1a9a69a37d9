import type { ServerResponse } from 'node:http'
import { Readable } from 'node:stream'
import { type Network, neighboursOf, networksOf } from '@brondal/serving/networks.ts'
import { Refusal } from './refusal.ts'

/** What is shorter fits into the connection itself. */
const LONG = 64 * 1024
const MOST_OF_AN_ADDRESS = 20

export type Readers = ReturnType<typeof createReaders>

/** A long answer takes memory, or holds a file open, until it has been read. So one address gets few at once. */
export function createReaders() {
  const reading = new Set<Network[]>()

  return {
    mustHaveRoom(address: string, body: string | Buffer | Readable, response: ServerResponse): void {
      if (!(body instanceof Readable) && body.length < LONG) return
      const networks = networksOf(address)
      const isCrowded = neighboursOf(networks, [...reading], (other) => other).some(
        ({ neighbours, times }) => neighbours.length >= MOST_OF_AN_ADDRESS * times,
      )
      // Whoever has hung up gets nothing: a file cannot even begin to go there.
      if (isCrowded || response.destroyed) {
        if (body instanceof Readable) body.destroy()
        throw new Refusal('request.tooManyAtOnce', undefined, 429)
      }
      reading.add(networks)
      response.once('close', () => reading.delete(networks))
    },
  }
}

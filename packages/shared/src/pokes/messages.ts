import { z } from 'zod'
import { event, request, tabEvent, tabRequest } from '../messages/operation.ts'
import { done, nothing } from '../messages/payloads.ts'
import { OpenPokeReceivedWindowSchema, PokeReceivedSchema, SendPokeRequestSchema } from './records.ts'

export const pokes = {
  'connection.pokeClient': tabRequest(SendPokeRequestSchema, nothing),
  /** Answers how people are told of it. */
  'app.openPokeReceivedWindow': request(OpenPokeReceivedWindowSchema, z.enum(['window', 'notification'])),
  /** Newest first. */
  'app.getReceivedPokes': request(nothing, z.array(PokeReceivedSchema)),
  /** Names the newest that people have seen. The window stays for what has come since. */
  'app.dismissPokes': request(z.string(), done),
  /** Names all whose pokes people don't want, by their unique ids. */
  'app.ignorePokesOf': request(z.array(z.string()), nothing),

  'connection.pokeReceived': tabEvent(PokeReceivedSchema),
  /** To the poke window only. */
  'app.receivedPokesChanged': event(z.array(PokeReceivedSchema)),
}

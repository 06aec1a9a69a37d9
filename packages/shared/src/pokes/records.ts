import { z } from 'zod'
import { positiveNumber } from '../messages/fields.ts'

export const SendPokeRequestSchema = z.object({
  clientId: positiveNumber,
  message: z.string().default(''),
})

export const PokeReceivedSchema = z.object({
  /** Tells it from all others, on every server. */
  id: z.string(),
  invokerId: z.number(),
  invokerName: z.string(),
  invokerUid: z.string().optional(),
  message: z.string(),
  serverName: z.string(),
  /** Milliseconds since 1970. */
  timestamp: z.number(),
})
export type PokeReceived = z.infer<typeof PokeReceivedSchema>

export const OpenPokeReceivedWindowSchema = PokeReceivedSchema

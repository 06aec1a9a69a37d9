import { z } from 'zod'
import { wholeNumber } from '../messages/fields.ts'

export const ServerLogQuerySchema = z.object({
  lines: z.int().min(1).max(1000).default(100),
  /** The `lastPosition` of the page before; absent reads the newest lines. */
  beginPosition: wholeNumber.optional(),
  /** The log of the whole server instance instead of the virtual server's. */
  instance: z.boolean().default(false),
})
export type ServerLogQuery = z.infer<typeof ServerLogQuerySchema>

export const ServerLogPageSchema = z.object({
  lines: z.array(z.string()),
  /** Where older lines begin; 0 when there are none. */
  lastPosition: wholeNumber,
})
export type ServerLogPage = z.infer<typeof ServerLogPageSchema>

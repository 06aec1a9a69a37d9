import { z } from 'zod'
import { wholeNumber } from '../messages/fields.ts'

export const AboutInfoSchema = z.object({
  version: z.string(),
  /** Milliseconds since 1970. */
  buildTimestamp: wholeNumber,
  shellVersion: z.string(),
  engineVersion: z.string().optional(),
  channel: z.string().optional(),
  isPortable: z.boolean().optional(),
  /** A portable build that carries the setup program of its own version. */
  installAvailable: z.boolean().optional(),
})
export type AboutInfo = z.infer<typeof AboutInfoSchema>

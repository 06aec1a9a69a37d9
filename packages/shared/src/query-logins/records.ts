import { z } from 'zod'
import { filledText, textOfLength } from '../messages/fields.ts'

export const QueryLoginEntrySchema = z.object({
  username: z.string(),
  uniqueId: z.string().optional(),
  boundedServer: z.int().optional(),
})
export type QueryLoginEntry = z.infer<typeof QueryLoginEntrySchema>

export const CreateQueryRequestSchema = z.object({ username: textOfLength(3, 64) })

export const QueryLoginCredentialsSchema = z.object({
  username: z.string(),
  /** The server tells it only this once. */
  password: z.string(),
})
export type QueryLoginCredentials = z.infer<typeof QueryLoginCredentialsSchema>

export const DeleteQueryRequestSchema = z.object({ username: filledText })

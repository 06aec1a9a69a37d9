import { z } from 'zod'
import { filledText, positiveNumber, wholeNumber } from '../messages/fields.ts'

// Times are Unix seconds.

export const ListClientDbRequestSchema = z.object({
  start: wholeNumber.default(0),
  /** How many entries one question to the server asks for. */
  duration: z.int().min(1).max(200).default(200),
})
export type ListClientDbRequest = z.infer<typeof ListClientDbRequestSchema>

export const FindClientDbRequestSchema = z.object({
  pattern: filledText,
  byUniqueId: z.boolean().default(false),
})
export type FindClientDbRequest = z.infer<typeof FindClientDbRequestSchema>

export const DeleteClientDbRequestSchema = z.object({ clientDatabaseId: positiveNumber })

export const ClientDbInfoRequestSchema = z.object({ clientDatabaseId: positiveNumber })

export const ClientDbEntrySchema = z.object({
  clientDatabaseId: positiveNumber,
  nickname: z.string().default(''),
  uniqueId: z.string().default(''),
  created: wholeNumber.default(0),
  lastConnected: wholeNumber.default(0),
  totalConnections: wholeNumber.default(0),
  lastIp: z.string().optional(),
  description: z.string().optional(),
})
export type ClientDbEntry = z.infer<typeof ClientDbEntrySchema>

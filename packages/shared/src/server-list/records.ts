import { z } from 'zod'
import { positiveNumber, textOfLength, wholeNumber } from '../messages/fields.ts'

const WeblistServerSchema = z.object({
  name: z.string(),
  ip: z.string(),
  port: positiveNumber,
  clients_online: wholeNumber,
  max_clients: wholeNumber,
  has_password: z.boolean(),
  can_create_channels: z.boolean(),
  age_seconds: z.number().min(0).optional(),
})
export type WeblistServer = z.infer<typeof WeblistServerSchema>

/** What a server tells the public list about itself. Where it is, the list sees by itself. */
export const ServerReportSchema = WeblistServerSchema.omit({ ip: true, age_seconds: true }).extend({
  name: textOfLength(1, 128, z.string().trim()),
  port: positiveNumber.max(65_535),
  /** Only people at its own computer reach it. */
  is_local: z.boolean().optional(),
})
export type ServerReport = z.infer<typeof ServerReportSchema>

/** The answer of the public server list, checked when it arrives. */
export const WeblistServersResponseSchema = z.object({
  ok: z.boolean(),
  generated_at: z.number().optional(),
  count: wholeNumber.optional(),
  servers: z.array(WeblistServerSchema),
})
export type WeblistServersResponse = z.infer<typeof WeblistServersResponseSchema>

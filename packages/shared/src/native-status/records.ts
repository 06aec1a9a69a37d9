/*
 * Describes how the native modules are doing. Four flags and the path must be there; the other
 * fields may be absent from an answer.
 */
import { z } from 'zod'

export const NativeStatusSchema = z.object({
  connection: z.boolean(),
  dns: z.boolean(),
  ppt: z.boolean(),
  crashHandler: z.boolean(),
  portaudio: z.boolean().optional(),
  connectionUsable: z.boolean().optional(),
  audioUsable: z.boolean().optional(),
  abi: z.number().optional(),
  /** The connection module's path, or 'unavailable'. */
  path: z.string(),
})
export type NativeStatus = z.infer<typeof NativeStatusSchema>

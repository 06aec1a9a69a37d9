import { z } from 'zod'

export const ImportedSoundPackSchema = z.object({
  id: z.string(),
  name: z.string(),
  author: z.string().optional(),
  version: z.string().optional(),
  source: z.literal('imported'),
  /** Sound event to file name. */
  files: z.record(z.string(), z.string()),
  catalogId: z.string().optional(),
  imageFile: z.string().optional(),
  imageUrl: z.string().optional(),
})
export type ImportedSoundPack = z.infer<typeof ImportedSoundPackSchema>

export const ActiveSoundPackSchema = z.object({
  id: z.string(),
  /** False while no choice could be read from disk. */
  persisted: z.boolean(),
  catalogId: z.string().optional(),
  /** Milliseconds since 1970. */
  updatedAt: z.number().optional(),
})
export type ActiveSoundPack = z.infer<typeof ActiveSoundPackSchema>

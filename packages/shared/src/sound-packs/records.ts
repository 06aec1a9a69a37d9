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

export const SoundEventPayloadSchema = z.object({
  /** The event's key in the sound packs, such as 'user.joined'. */
  key: z.string(),
  /** Absent when the sound belongs to no server tab. */
  connectionId: z.string().optional(),
})
export type SoundEventPayload = z.infer<typeof SoundEventPayloadSchema>

/** A sound file by its path, or by its name in a sound pack. */
export const PlayLocalSoundRequestSchema = z.object({
  path: z.string().optional(),
  packId: z.string().optional(),
  file: z.string().optional(),
  /** 0 to 1. */
  volume: z.number().optional(),
})
export type PlayLocalSoundRequest = z.infer<typeof PlayLocalSoundRequestSchema>

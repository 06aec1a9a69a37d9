import { z } from 'zod'
import { SOUND_EVENT_KEYS } from './event-keys.ts'

/** The file that tells of each event, by its path in the pack's folder. Few packs have one for all of them. */
const SoundFilesSchema = z.partialRecord(z.enum(SOUND_EVENT_KEYS), z.string())
export type SoundFiles = z.infer<typeof SoundFilesSchema>

export const ImportedSoundPackSchema = z.object({
  id: z.string(),
  name: z.string(),
  author: z.string().optional(),
  version: z.string().optional(),
  source: z.literal('imported'),
  files: SoundFilesSchema,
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
  key: z.enum(SOUND_EVENT_KEYS),
  /** Absent when the sound belongs to no server tab. */
  connectionId: z.string().optional(),
})

/** A sound file by its path, or by its name in a sound pack. */
export const PlayLocalSoundRequestSchema = z.object({
  path: z.string().optional(),
  packId: z.string().optional(),
  file: z.string().optional(),
  /** 0 to 1. */
  volume: z.number().optional(),
  /** Whether it may begin once more while it still sounds. It may, unless this says no. */
  mayOverlap: z.boolean().optional(),
})
export type PlayLocalSoundRequest = z.infer<typeof PlayLocalSoundRequestSchema>

import { z } from 'zod'

const colorScheme = z.enum(['light', 'dark'])

export const ThemeListEntrySchema = z.object({
  id: z.string(),
  name: z.string(),
  author: z.string().optional(),
  version: z.string().optional(),
  colorScheme: colorScheme.optional(),
  catalogId: z.string().optional(),
})
export type ThemeListEntry = z.infer<typeof ThemeListEntrySchema>

export const ActiveThemePayloadSchema = z.object({
  /** Empty for the built-in look. */
  id: z.string(),
  name: z.string().optional(),
  css: z.string(),
  colorScheme: colorScheme.optional(),
  /** False while no choice could be read from disk. */
  persisted: z.boolean(),
})
export type ActiveThemePayload = z.infer<typeof ActiveThemePayloadSchema>

import { z } from 'zod'
import { filledText, positiveNumber, wholeNumber } from '../messages/fields.ts'

export const ResolveServerIconRequestSchema = z.object({
  /** Permission values hold icon ids as signed numbers, so whatever comes is read as unsigned 32 bits. */
  iconId: z.custom<number>().transform((id) => Number(id) >>> 0),
})
export type ResolveServerIconRequest = z.infer<typeof ResolveServerIconRequestSchema>

export const ServerIconResolutionSchema = z.object({
  status: z.enum(['empty', 'loaded', 'error']),
  /** The image as a data URL. */
  url: z.string().optional(),
  /** An image of our own icon sheet. */
  spriteId: z.string().optional(),
  errorMessage: z.string().optional(),
  /** After a failure: another try may well succeed. */
  isTemporary: z.boolean().optional(),
})
export type ServerIconResolution = z.infer<typeof ServerIconResolutionSchema>

const ServerIconEntrySchema = z.object({ id: wholeNumber, size: wholeNumber.optional() })
export type ServerIconEntry = z.infer<typeof ServerIconEntrySchema>

export const ServerIconListSchema = z.object({
  serverUniqueId: z.string(),
  icons: z.array(ServerIconEntrySchema),
})
export type ServerIconList = z.infer<typeof ServerIconListSchema>

export const DeleteServerIconRequestSchema = z.object({ iconId: positiveNumber })

export const UploadServerIconRequestSchema = z.object({ path: filledText })

export const UploadServerIconResultSchema = z.object({ iconId: positiveNumber })
export type UploadServerIconResult = z.infer<typeof UploadServerIconResultSchema>

export const ServerIconChangedSchema = z.object({
  iconId: wholeNumber,
  action: z.enum(['uploaded', 'deleted']),
})
export type ServerIconChanged = z.infer<typeof ServerIconChangedSchema>

export const ServerIconReferenceSchema = z.object({
  iconId: positiveNumber,
  serverUniqueId: z.string(),
  /** The group that the icon belongs to. */
  title: z.string().optional(),
})
export type ServerIconReference = z.infer<typeof ServerIconReferenceSchema>

export const OpenIconViewerWindowSchema = z.object({
  /** Opens it as a picker. */
  select: z.boolean().optional(),
  iconId: wholeNumber.optional(),
  /** Names the opener: the pick carries it too, and only that opener takes it. */
  source: filledText.optional(),
})

export const IconPickedSchema = z.object({
  iconId: wholeNumber,
  source: filledText.optional(),
})

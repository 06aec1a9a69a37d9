import { z } from 'zod'
import { filledText } from '../messages/fields.ts'
import { ServerIconResolutionSchema } from '../server-icons/records.ts'

export const ResolveAvatarRequestSchema = z.object({
  uniqueId: filledText,
  avatarHash: z.string().optional(),
})
export type ResolveAvatarRequest = z.infer<typeof ResolveAvatarRequestSchema>

export const AvatarResolutionSchema = ServerIconResolutionSchema.omit({ spriteId: true })
export type AvatarResolution = z.infer<typeof AvatarResolutionSchema>

export const UploadAvatarRequestSchema = z.object({ filePath: filledText })

export const AvatarInfoSchema = z.object({
  avatarHash: z.string(),
  /** The image as a data URL. */
  avatarUrl: z.string(),
})
export type AvatarInfo = z.infer<typeof AvatarInfoSchema>

import { z } from 'zod'
import { filledText, tabOfDialog } from '../messages/fields.ts'

/** 'server' saves the description on the server, 'form' hands it back to the window that asked for it. */
const descriptionMode = z.enum(['server', 'form'])

export const OpenChannelDescriptionWindowSchema = z.object({
  mode: descriptionMode.default('server'),
  channelId: filledText.optional(),
  name: z.string().optional(),
  initialDescription: z.string().optional(),
  source: filledText.optional(),
  showPreview: z.boolean().optional(),
  connectionId: tabOfDialog,
})
export type OpenChannelDescriptionWindow = z.infer<typeof OpenChannelDescriptionWindowSchema>

export const ChannelDescriptionWindowStateSchema = z.object({
  mode: descriptionMode,
  channelId: z.string().optional(),
  name: z.string().optional(),
  initialDescription: z.string(),
  source: z.string().optional(),
  showPreview: z.boolean(),
  connectionId: z.string().nullish(),
})
export type ChannelDescriptionWindowState = z.infer<typeof ChannelDescriptionWindowStateSchema>

export const ChannelDescriptionAppliedSchema = z.object({
  description: z.string(),
  source: filledText.optional(),
  channelId: z.string().optional(),
})

export const ChannelDescriptionPreviewEventSchema = z.object({
  channelId: filledText,
  description: z.string(),
  /** Channel ids are unique on one server only. */
  connectionId: tabOfDialog,
})
export type ChannelDescriptionPreviewEvent = z.infer<typeof ChannelDescriptionPreviewEventSchema>

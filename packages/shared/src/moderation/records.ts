import { z } from 'zod'
import { channelTreeId, filledText, positiveNumber, wholeNumber } from '../messages/fields.ts'

export const KickClientRequestSchema = z.object({
  clientId: positiveNumber,
  /** 4 kicks from the channel, 5 from the server. */
  reasonId: z.literal([4, 5]),
  reason: z.string().default(''),
  /** A tab's id, or an address or label that only one tab has. Absent acts on the window's tab. */
  connectionId: filledText.optional(),
})
export type KickClientRequest = z.infer<typeof KickClientRequestSchema>

export const BanClientRequestSchema = z.object({
  clientId: positiveNumber,
  reason: z.string().default(''),
  /** 0 bans for good. */
  durationSeconds: wholeNumber.default(0),
  /** As for a kick. */
  connectionId: filledText.optional(),
})

export const MoveClientRequestSchema = z.object({
  clientId: positiveNumber,
  channelId: channelTreeId,
  password: z.string().optional(),
})

export const MoveClientsRequestSchema = z.object({
  clientIds: z.array(positiveNumber).min(1),
  channelId: channelTreeId,
  password: z.string().optional(),
})

export const EditClientDescriptionRequestSchema = z.object({
  clientId: positiveNumber,
  description: z.string().default(''),
})

export const SetClientChannelGroupRequestSchema = z.object({
  clientDatabaseId: positiveNumber,
  channelGroupId: wholeNumber,
  channelId: channelTreeId,
})
export type SetClientChannelGroupRequest = z.infer<typeof SetClientChannelGroupRequestSchema>

export const SetClientTalkerSchema = z.object({ clientId: positiveNumber, enabled: z.boolean() })

import { z } from 'zod'
import { channelTreeId, filledText, tabOfDialog, wholeNumber } from '../messages/fields.ts'

export const ChannelTypeSchema = z.enum(['temporary', 'semi-permanent', 'permanent'])
export type ChannelType = z.output<typeof ChannelTypeSchema>

const codecQuality = z.int().min(0).max(10)
const maxClients = z.union([z.literal('unlimited'), wholeNumber])
const maxFamilyClients = z.union([z.literal(['unlimited', 'inherited']), wholeNumber])
const neededPowers = <Power extends z.ZodType>(power: Power) =>
  z.object({
    join: power,
    view: power,
    subscribe: power,
    descriptionView: power,
    modify: power,
    delete: power,
    browse: power,
    upload: power,
    download: power,
    rename: power,
    directoryCreate: power,
  })

const ChannelNeededPowersSchema = neededPowers(wholeNumber.default(0))
export type ChannelNeededPowers = z.infer<typeof ChannelNeededPowersSchema>

export const CreateChannelRequestSchema = z.object({
  /** Absent or empty creates the channel at the server's root. */
  parentChannelId: z.string().optional(),
  name: filledText,
  /** Empty means no password. */
  password: z.string().optional(),
  topic: z.string().optional(),
  description: z.string().optional(),
  phoneticName: z.string().optional(),
  iconId: wholeNumber.optional(),
  channelType: ChannelTypeSchema.optional(),
  /** Only true does something: a server always keeps one default channel. */
  isDefault: z.boolean().optional(),
  /** The sibling that the channel follows; empty puts it first. */
  orderAfterChannelId: z.string().optional(),
  neededTalkPower: wholeNumber.optional(),
  codec: wholeNumber.optional(),
  codecQuality: codecQuality.optional(),
  encrypted: z.boolean().optional(),
  deleteDelay: wholeNumber.optional(),
  maxClients: maxClients.optional(),
  maxFamilyClients: maxFamilyClients.optional(),
  /** Only the given powers are written. A default here would reset the others with every edit. */
  neededPowers: neededPowers(wholeNumber.optional()).optional(),
})
export type CreateChannelRequest = z.infer<typeof CreateChannelRequestSchema>

/** A new channel that is there, but asks less of people than it should. */
export const IncompleteChannelSchema = z.object({ channelId: z.string(), error: z.string() })
export type IncompleteChannel = z.infer<typeof IncompleteChannelSchema>

/** What is absent stays as it is on the server. */
export const EditChannelRequestSchema = CreateChannelRequestSchema.extend({
  channelId: channelTreeId,
  name: filledText.optional(),
})
export type EditChannelRequest = z.infer<typeof EditChannelRequestSchema>

const ChannelEditSiblingSchema = z.object({ channelId: z.string(), name: z.string() })
export type ChannelEditSibling = z.infer<typeof ChannelEditSiblingSchema>

export const ChannelEditDetailsSchema = z.object({
  channelId: z.string(),
  name: z.string(),
  passwordSet: z.boolean().default(false),
  topic: z.string().default(''),
  /** Null when the server lets us read none. */
  description: z.string().nullable().default(''),
  phoneticName: z.string().default(''),
  iconId: wholeNumber.default(0),
  channelType: ChannelTypeSchema.default('permanent'),
  isDefault: z.boolean().default(false),
  orderAfterChannelId: z.string().default(''),
  siblings: z.array(ChannelEditSiblingSchema).default([]),
  neededTalkPower: wholeNumber.default(0),
  codec: wholeNumber.default(4),
  codecQuality: codecQuality.default(6),
  encrypted: z.boolean().default(false),
  deleteDelay: wholeNumber.default(60),
  maxClients: maxClients.default('unlimited'),
  maxFamilyClients: maxFamilyClients.default('inherited'),
  neededPowers: ChannelNeededPowersSchema,
})
export type ChannelEditDetails = z.infer<typeof ChannelEditDetailsSchema>

export const GetChannelEditDetailsRequestSchema = z.union([
  z.object({
    channelId: channelTreeId,
    /** Asks the server instead of answering from what the session already knows. */
    refresh: z.boolean().optional(),
  }),
  channelTreeId.transform((channelId) => ({ channelId, refresh: true })),
])

export const DeleteChannelRequestSchema = z.object({ channelId: channelTreeId })

export const OpenChannelEditWindowSchema = z.object({
  mode: z.enum(['edit', 'create']),
  channelId: z.string().optional(),
  parentChannelId: z.string().optional(),
  /** For the window's title. */
  name: z.string().optional(),
  connectionId: tabOfDialog,
})

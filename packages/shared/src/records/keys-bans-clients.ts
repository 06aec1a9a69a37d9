/*
 * Checks the requests and entries for privilege keys, bans and the server's client database, and
 * infers their types. Requests bound what a caller may ask for, while entries fill absent fields
 * with 0 or '' so that a sparse answer still parses. Because of these defaults, 0 and '' in an
 * entry can also mean that nothing was given. The ban fields are written once and shared by
 * adding, editing and listing.
 */
import { z } from 'zod'
import { filledText, positiveNumber, textOfLength, wholeNumber } from './fields.ts'

// Channels and groups are the server's numeric ids here, times are Unix seconds unless said otherwise.

export const UsePrivilegeKeyRequestSchema = z.object({ token: filledText })
export type UsePrivilegeKeyRequest = z.infer<typeof UsePrivilegeKeyRequestSchema>

/**
 * Only 0 and 1 may be requested, so a `type` of 2 is refused. `PrivilegeKeyEntrySchema` takes any
 * whole number instead, so a listed key of another type does not make the list fail to parse.
 */
export const CreatePrivilegeKeyRequestSchema = z.object({
  /** 0 gives a server group, 1 a channel group. */
  type: z.literal([0, 1]).default(0),
  groupId: positiveNumber,
  channelId: wholeNumber.default(0),
  description: z.string().default(''),
})
export type CreatePrivilegeKeyRequest = z.infer<typeof CreatePrivilegeKeyRequestSchema>

export const DeletePrivilegeKeyRequestSchema = z.object({ token: filledText })
export type DeletePrivilegeKeyRequest = z.infer<typeof DeletePrivilegeKeyRequestSchema>

export const GetPrivilegeKeyActionsSchema = z.object({ token: filledText })
export type GetPrivilegeKeyActions = z.infer<typeof GetPrivilegeKeyActionsSchema>

/**
 * An empty description passes and differs from an absent one, so compare with undefined and do not
 * test for truthiness, or clearing the description would be taken for keeping it.
 */
export const EditPrivilegeKeySchema = z.object({
  token: filledText,
  /** Absent keeps the description. */
  description: textOfLength(0, 255).optional(),
  deleteActionIds: z.array(positiveNumber).default([]),
})
export type EditPrivilegeKey = z.infer<typeof EditPrivilegeKeySchema>

export const PrivilegeKeyEntrySchema = z.object({
  token: z.string(),
  tokenId: wholeNumber.optional(),
  type: wholeNumber.default(0),
  groupId: wholeNumber.default(0),
  channelId: wholeNumber.default(0),
  created: wholeNumber.optional(),
  description: z.string().default(''),
})
export type PrivilegeKeyEntry = z.infer<typeof PrivilegeKeyEntrySchema>

export const PrivilegeKeyActionSchema = z.object({
  actionId: wholeNumber,
  type: wholeNumber,
  id1: wholeNumber.default(0),
  id2: wholeNumber.default(0),
  text: z.string().default(''),
})
export type PrivilegeKeyAction = z.infer<typeof PrivilegeKeyActionSchema>

/**
 * `offset` and `limit` select a page: with the default limit of 100, the second page starts at
 * offset 100. A limit above 500 is refused, not cut down to 500.
 */
export const ListBanTriggersRequestSchema = z.object({
  banId: wholeNumber,
  offset: wholeNumber.default(0),
  limit: z.int().min(1).max(500).default(100),
})
export type ListBanTriggersRequest = z.infer<typeof ListBanTriggersRequestSchema>

export const DeleteBanRequestSchema = z.object({ banId: wholeNumber })
export type DeleteBanRequest = z.infer<typeof DeleteBanRequestSchema>

/**
 * The defaults apply to edits as well. { banId: 4, name: 'x' } parses with `reason` '' and
 * `durationSeconds` 0, which is a permanent ban without a reason, so an edit has to send the old
 * values it wants to keep.
 */
const ban = {
  name: z.string().optional(),
  uid: z.string().optional(),
  ip: z.string().optional(),
  reason: z.string().default(''),
  /** 0 bans for good. */
  durationSeconds: wholeNumber.default(0),
}

export const AddBanRequestSchema = z.object({
  ...ban,
  /** A tab's id, or an address or label that only one tab has. Absent acts on the window's tab. */
  connectionId: filledText.optional(),
})
export type AddBanRequest = z.infer<typeof AddBanRequestSchema>

export const EditBanRequestSchema = z.object({ banId: wholeNumber, ...ban })
export type EditBanRequest = z.infer<typeof EditBanRequestSchema>

export const BanEntrySchema = z.object({
  banId: wholeNumber,
  ...ban,
  invokerName: z.string().optional(),
  invokerUid: z.string().optional(),
  created: wholeNumber.optional(),
})
export type BanEntry = z.infer<typeof BanEntrySchema>

/**
 * `timestamp` is in milliseconds, while `created` of a ban is in seconds. To compare them, divide
 * this one by 1000: 1700000000000 becomes 1700000000.
 */
export const BanTriggerEntrySchema = z.object({
  nickname: z.string().default(''),
  uniqueId: z.string().default(''),
  hardwareId: z.string().default(''),
  ip: z.string().default(''),
  /** Milliseconds since 1970; 0 when unknown. */
  timestamp: wholeNumber.default(0),
})
export type BanTriggerEntry = z.infer<typeof BanTriggerEntrySchema>

/**
 * A `duration` of 201 is refused, not reduced to 200, so a caller who wants more entries has to
 * ask again with a higher `start`.
 */
export const ListClientDbRequestSchema = z.object({
  start: wholeNumber.default(0),
  /** How many entries one question to the server asks for. */
  duration: z.int().min(1).max(200).default(200),
})
export type ListClientDbRequest = z.infer<typeof ListClientDbRequestSchema>

export const FindClientDbRequestSchema = z.object({
  pattern: filledText,
  byUniqueId: z.boolean().default(false),
})
export type FindClientDbRequest = z.infer<typeof FindClientDbRequestSchema>

export const DeleteClientDbRequestSchema = z.object({ clientDatabaseId: positiveNumber })
export type DeleteClientDbRequest = z.infer<typeof DeleteClientDbRequestSchema>

/**
 * Only the database id must be present. An absent `created` or `lastConnected` becomes 0, which
 * would show as 1970 if it were formatted as a date, while `lastIp` and `description` stay
 * undefined.
 */
export const ClientDbEntrySchema = z.object({
  clientDatabaseId: positiveNumber,
  nickname: z.string().default(''),
  uniqueId: z.string().default(''),
  created: wholeNumber.default(0),
  lastConnected: wholeNumber.default(0),
  totalConnections: wholeNumber.default(0),
  lastIp: z.string().optional(),
  description: z.string().optional(),
})
export type ClientDbEntry = z.infer<typeof ClientDbEntrySchema>

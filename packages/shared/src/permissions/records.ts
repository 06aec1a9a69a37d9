/*
 * Defines the data that permission requests take and give, with types inferred from the schemas so
 * that the two cannot drift apart. A target says whether a group is a server or a channel group,
 * and a subject says what permission values belong to. Value requests name a permission by its
 * name, whereas overview entries use its numeric id.
 */
import { z } from 'zod'
import { filledText, positiveNumber, tabOfDialog, wholeNumber } from '../messages/fields.ts'

/**
 * The words differ from a subject's kinds: the tab is 'groups-server' where the subject is
 * 'server-group'.
 */
const PermissionEditorTabSchema = z.enum([
  'groups-server',
  'groups-channel',
  'channel',
  'client',
  'client-channel',
])
export type PermissionEditorTab = z.infer<typeof PermissionEditorTabSchema>

const PermissionGroupTargetSchema = z.enum(['server', 'channel'])
export type PermissionGroupTarget = z.infer<typeof PermissionGroupTargetSchema>

/**
 * The kind decides which ids must be there: { kind: 'channel', groupId: 6 } fails for want of a
 * channelId. Code that switches over kind gets the matching ids from the type.
 */
export const PermissionSubjectSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('server-group'), groupId: positiveNumber }),
  z.object({ kind: z.literal('channel-group'), groupId: positiveNumber }),
  z.object({ kind: z.literal('channel'), channelId: positiveNumber }),
  z.object({ kind: z.literal('client'), clientDatabaseId: positiveNumber }),
  z.object({
    kind: z.literal('client-channel'),
    clientDatabaseId: positiveNumber,
    channelId: positiveNumber,
  }),
])
export type PermissionSubject = z.infer<typeof PermissionSubjectSchema>

/**
 * Where the server's row has no id, groupPermissions puts in its place among the permission rows.
 */
const PermissionInfoSchema = z.object({
  id: z.int(),
  name: z.string(),
  description: z.string(),
})
export type PermissionInfo = z.infer<typeof PermissionInfoSchema>

/** A heading of the permission editor with what stands below it. */
const PermissionHeadingSchema = z.object({
  id: z.string(),
  name: z.string(),
  permissions: z.array(PermissionInfoSchema),
  // A getter, because the schema contains itself: read at once, PermissionHeadingSchema would not
  // be initialised yet.
  get children() {
    return z.array(PermissionHeadingSchema)
  },
})
export type PermissionHeading = z.infer<typeof PermissionHeadingSchema>

/**
 * The flat list and the tree hold the same permissions, except that one past the last marker
 * stands in the flat list alone.
 */
export const PermissionCatalogSchema = z.object({
  permissions: z.array(PermissionInfoSchema),
  groups: z.array(PermissionHeadingSchema),
})
export type PermissionCatalog = z.infer<typeof PermissionCatalogSchema>

export const PermissionGroupSchema = z.object({
  id: z.int(),
  name: z.string(),
  /** 0 template, 1 normal, 2 query group. */
  type: z.int(),
  /** 0 for none. */
  iconId: z.int(),
  sortId: z.int(),
  savedb: z.boolean(),
  /** Where the tree shows the name: 0 nowhere, 1 before the nickname, 2 after it. */
  nameMode: z.int(),
})
export type PermissionGroup = z.infer<typeof PermissionGroupSchema>

/**
 * Joins both halves of a permission, its value and its grant power, which an overview keeps in
 * separate rows.
 */
export const PermissionValueSchema = z.object({
  name: z.string(),
  value: z.number(),
  negated: z.boolean(),
  skip: z.boolean(),
  /** The power needed to grant the permission. */
  granted: z.number().optional(),
})
export type PermissionValue = z.infer<typeof PermissionValueSchema>

/**
 * Only the database id is certain, so whoever shows a client needs something to fall back on when
 * the nickname is absent.
 */
export const PermissionGroupClientSchema = z.object({
  clientDatabaseId: z.int(),
  uniqueId: z.string().optional(),
  nickname: z.string().optional(),
})
export type PermissionGroupClient = z.infer<typeof PermissionGroupClientSchema>

export const PermissionGroupsChangedSchema = z.object({
  target: PermissionGroupTargetSchema,
  reason: z.enum(['create', 'rename', 'delete', 'copy', 'update']),
  /** The new group after a create or copy. */
  groupId: positiveNumber.optional(),
})
export type PermissionGroupsChanged = z.infer<typeof PermissionGroupsChangedSchema>

/**
 * Brings two forms of the request into one: 'server' becomes { target: 'server', live: false },
 * and so does { target: 'server' } through the default. After parsing, live is there in both
 * cases.
 */
export const ListPermissionGroupsRequestSchema = z.union([
  PermissionGroupTargetSchema.transform((target) => ({ target, live: false })),
  z.object({
    target: PermissionGroupTargetSchema,
    /** Asks the server instead of answering with the groups that the session holds. */
    live: z.boolean().default(false),
  }),
])
export type ListPermissionGroupsRequest = z.infer<typeof ListPermissionGroupsRequestSchema>

/**
 * Uses the numbers of a group's type. When absent it becomes 1, a normal group; numbers outside 0
 * to 2 and fractions fail.
 */
const newGroupType = z.int().min(0).max(2).default(1)

export const CreatePermissionGroupSchema = z.object({
  target: PermissionGroupTargetSchema,
  name: filledText,
  type: newGroupType,
  /** The group whose permissions the new one starts with; 0 or absent for none. */
  templateGroupId: wholeNumber.optional(),
})
export type CreatePermissionGroup = z.infer<typeof CreatePermissionGroupSchema>

export const RenamePermissionGroupSchema = z.object({
  target: PermissionGroupTargetSchema,
  groupId: positiveNumber,
  name: filledText,
})
export type RenamePermissionGroup = z.infer<typeof RenamePermissionGroupSchema>

export const DeletePermissionGroupSchema = z.object({
  target: PermissionGroupTargetSchema,
  groupId: positiveNumber,
})
export type DeletePermissionGroup = z.infer<typeof DeletePermissionGroupSchema>

/**
 * Makes a new group and so needs a name, unlike CopyPermissionValuesSchema, which names a group to
 * copy onto.
 */
export const CopyPermissionGroupSchema = z.object({
  target: PermissionGroupTargetSchema,
  sourceGroupId: positiveNumber,
  name: filledText,
  type: newGroupType,
})
export type CopyPermissionGroup = z.infer<typeof CopyPermissionGroupSchema>

/**
 * One target covers both ids, so a request cannot copy from a server group onto a channel group.
 */
export const CopyPermissionValuesSchema = z.object({
  target: PermissionGroupTargetSchema,
  sourceGroupId: positiveNumber,
  targetGroupId: positiveNumber,
})
export type CopyPermissionValues = z.infer<typeof CopyPermissionValuesSchema>

/**
 * Subject, name and mode together pick out one number. SetPermissionValueSchema extends this, so a
 * field added here is asked for there too.
 */
export const RemovePermissionValueSchema = z.object({
  subject: PermissionSubjectSchema,
  name: filledText,
  /** 'grant' means the power needed to grant the permission. */
  mode: z.enum(['value', 'grant']),
})
export type RemovePermissionValue = z.infer<typeof RemovePermissionValueSchema>

/**
 * The value may be negative, as the overview rules treat -1 as unlimited. When negated or skip is
 * left out it stays undefined and does not become false.
 */
export const SetPermissionValueSchema = RemovePermissionValueSchema.extend({
  value: z.int(),
  negated: z.boolean().optional(),
  skip: z.boolean().optional(),
})
export type SetPermissionValue = z.infer<typeof SetPermissionValueSchema>

export const PermissionGroupClientsRequestSchema = z.object({ groupId: positiveNumber })

/**
 * Serves both adding a client to a group and removing one. There is no target, just the group's
 * id.
 */
export const PermissionGroupClientMutateSchema = z.object({
  groupId: positiveNumber,
  clientDatabaseId: positiveNumber,
})
export type PermissionGroupClientMutate = z.infer<typeof PermissionGroupClientMutateSchema>

export const ResolveClientDatabaseIdSchema = z.object({
  clientId: positiveNumber.optional(),
  uniqueId: filledText.optional(),
})
export type ResolveClientDatabaseId = z.infer<typeof ResolveClientDatabaseIdSchema>

/**
 * The channel may be 0, which wholeNumber lets through, while the client needs a positive id.
 */
export const PermissionOverviewQuerySchema = z.object({
  clientDatabaseId: positiveNumber,
  channelId: wholeNumber,
})
export type PermissionOverviewQuery = z.infer<typeof PermissionOverviewQuerySchema>

/**
 * What the two ids mean depends on type. A client's own row has its database id in id1 and 0 in
 * id2; a channel row has the channel in id1; a row of type 4 has the channel in id1 and the client
 * in id2. getEffectivePermissionRowIndexes relies on these places.
 */
export const PermissionOverviewEntrySchema = z.object({
  /** 0 a server group, 1 the client, 2 a channel, 3 a channel group, 4 the client in a channel. */
  type: z.int(),
  id1: z.int(),
  id2: z.int(),
  /** Without the server's grant bit: `granted` holds that. */
  permissionId: z.int(),
  value: z.number(),
  negated: z.boolean(),
  skip: z.boolean(),
  /** The row holds the power needed to change the permission, not the permission's value. */
  granted: z.boolean(),
})
export type PermissionOverviewEntry = z.infer<typeof PermissionOverviewEntrySchema>

/**
 * Unlike in a subject, the ids are not tied to the tab: a groupId passes together with the tab
 * 'client'.
 */
export const OpenPermissionEditorWindowSchema = z.object({
  tab: PermissionEditorTabSchema.optional(),
  groupId: positiveNumber.optional(),
  channelId: positiveNumber.optional(),
  clientId: positiveNumber.optional(),
  clientDatabaseId: positiveNumber.optional(),
  connectionId: tabOfDialog,
})

export const OpenPermissionGroupCreateWindowSchema = z.object({
  target: PermissionGroupTargetSchema,
  connectionId: tabOfDialog,
})

/**
 * The groupId says which group is meant. The name may be absent or empty here, while
 * RenamePermissionGroupSchema insists on a filled one.
 */
export const OpenPermissionGroupRenameWindowSchema = z.object({
  target: PermissionGroupTargetSchema,
  groupId: positiveNumber,
  name: z.string().optional(),
  connectionId: tabOfDialog,
})

/**
 * Only clientId has to be known beforehand; 'permissions.resolveClientDatabaseId' takes such an id
 * and answers with the database id.
 */
export const OpenServerGroupAssignmentWindowSchema = z.object({
  clientId: positiveNumber,
  clientDatabaseId: positiveNumber.optional(),
  nickname: z.string().optional(),
  isSelf: z.boolean().optional(),
  connectionId: tabOfDialog,
})

/*
 * Describes, as zod schemas, the data passed when a window or dialog is opened, along with the
 * messages that the icon viewer and the description window send back. Most of the requests share
 * one optional `connectionId`, which binds a dialog to its tab. Icon picks and applied
 * descriptions carry a `source` instead, so an answer can be matched to the window that asked. The
 * types are inferred from the schemas and hold values as they are after parsing, with defaults
 * filled in.
 */
import { z } from 'zod'
import { PokeReceivedSchema } from './connection.ts'
import { filledText, positiveNumber, wholeNumber } from './fields.ts'
import { PermissionEditorTabSchema, PermissionGroupTargetSchema } from './permissions.ts'

/** The tab to which the dialog stays bound. Without it, the tab of the window that asks, else the active one. */
const connectionId = filledText.optional()

export const OpenServerEditWindowSchema = z.object({ connectionId })
export type OpenServerEditWindow = z.infer<typeof OpenServerEditWindowSchema>

/**
 * Channel ids are numbers here but texts in the channel windows below, so an opener that passes
 * one on has to convert it: 12 here, '12' there.
 */
export const OpenPermissionEditorWindowSchema = z.object({
  tab: PermissionEditorTabSchema.optional(),
  groupId: positiveNumber.optional(),
  channelId: positiveNumber.optional(),
  clientId: positiveNumber.optional(),
  clientDatabaseId: positiveNumber.optional(),
  connectionId,
})
export type OpenPermissionEditorWindow = z.infer<typeof OpenPermissionEditorWindowSchema>

export const OpenPermissionGroupCreateWindowSchema = z.object({
  target: PermissionGroupTargetSchema,
  connectionId,
})
export type OpenPermissionGroupCreateWindow = z.infer<typeof OpenPermissionGroupCreateWindowSchema>

export const OpenPermissionGroupRenameWindowSchema = z.object({
  target: PermissionGroupTargetSchema,
  groupId: positiveNumber,
  name: z.string().optional(),
  connectionId,
})
export type OpenPermissionGroupRenameWindow = z.infer<typeof OpenPermissionGroupRenameWindowSchema>

export const OpenServerGroupAssignmentWindowSchema = z.object({
  clientId: positiveNumber,
  clientDatabaseId: positiveNumber.optional(),
  nickname: z.string().optional(),
  isSelf: z.boolean().optional(),
  connectionId,
})
export type OpenServerGroupAssignmentWindow = z.infer<typeof OpenServerGroupAssignmentWindowSchema>

/**
 * One shape serves both modes and ties no id to either, so a parsed 'edit' doesn't prove that
 * `channelId` is there.
 */
export const OpenChannelEditWindowSchema = z.object({
  mode: z.enum(['edit', 'create']),
  channelId: z.string().optional(),
  parentChannelId: z.string().optional(),
  /** For the window's title. */
  name: z.string().optional(),
  connectionId,
})
export type OpenChannelEditWindow = z.infer<typeof OpenChannelEditWindowSchema>

export const OpenChannelFilesWindowSchema = z.object({
  channelId: filledText,
  channelName: filledText,
  /** The window then picks an audio file for this music bot. */
  pickAudioForBotId: filledText.optional(),
  connectionId,
})
export type OpenChannelFilesWindow = z.infer<typeof OpenChannelFilesWindowSchema>

export const OpenSettingsWindowSchema = z.object({ page: filledText.optional() })
export type OpenSettingsWindow = z.infer<typeof OpenSettingsWindowSchema>

/**
 * There is no `connectionId` among these fields, and z.object drops keys it doesn't know, so a tab
 * put in here is gone after parsing.
 */
export const OpenIconViewerWindowSchema = z.object({
  /** Opens it as a picker. */
  select: z.boolean().optional(),
  iconId: wholeNumber.optional(),
  /** Names the opener: the pick carries it too, and only that opener takes it. */
  source: filledText.optional(),
})
export type OpenIconViewerWindow = z.infer<typeof OpenIconViewerWindowSchema>

/**
 * The same schema object under a second name: a change to the poke event changes this window's
 * data too.
 */
export const OpenPokeReceivedWindowSchema = PokeReceivedSchema
export type OpenPokeReceivedWindow = z.infer<typeof OpenPokeReceivedWindowSchema>

export const IconPickedSchema = z.object({
  iconId: wholeNumber,
  source: filledText.optional(),
})
export type IconPicked = z.infer<typeof IconPickedSchema>

/** 'server' saves the description on the server, 'form' hands it back to the window that asked for it. */
const descriptionMode = z.enum(['server', 'form'])

/**
 * Parsing {} gives { mode: 'server' }, so the inferred type has `mode` as required even though a
 * caller may leave it out.
 */
export const OpenChannelDescriptionWindowSchema = z.object({
  mode: descriptionMode.default('server'),
  channelId: filledText.optional(),
  name: z.string().optional(),
  initialDescription: z.string().optional(),
  source: filledText.optional(),
  showPreview: z.boolean().optional(),
  connectionId,
})
export type OpenChannelDescriptionWindow = z.infer<typeof OpenChannelDescriptionWindowSchema>

/**
 * Unlike the request above, this has no defaults: `mode`, `initialDescription` and `showPreview`
 * must be filled in before a request can become a state. Here `connectionId` may also be null.
 */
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

/**
 * An empty `description` is valid, so test for undefined rather than for falsy text.
 */
export const ChannelDescriptionAppliedSchema = z.object({
  description: z.string(),
  source: filledText.optional(),
  channelId: z.string().optional(),
})
export type ChannelDescriptionApplied = z.infer<typeof ChannelDescriptionAppliedSchema>

export const ChannelDescriptionPreviewEventSchema = z.object({
  channelId: filledText,
  description: z.string(),
  /** Channel ids are unique on one server only. */
  connectionId,
})
export type ChannelDescriptionPreviewEvent = z.infer<typeof ChannelDescriptionPreviewEventSchema>

/*
 * Holds the shapes in which the updater reports itself: a status with its phase, progress, log
 * lines, how it ended and what a download brought.
 */
import { z } from 'zod'
import { wholeNumber } from '../messages/fields.ts'

export const UPDATE_RELEASE_CHANNEL_ENABLED = true

export const UpdateChannelSchema = z.enum(['release', 'beta'])
export type UpdateChannel = z.infer<typeof UpdateChannelSchema>

const UpdaterPhaseSchema = z.enum([
  'checking',
  'available',
  'upToDate',
  /** No build for this platform, or a development build. */
  'unavailable',
  'downloading',
  'ready',
  'error',
  'installing',
])
export type UpdaterPhase = z.infer<typeof UpdaterPhaseSchema>

/**
 * Only the phase, the current version and its timestamp must be there, so readers have to cope
 * without the rest in any phase. `channel` is plain text here, not limited to the two names of the
 * channel schema.
 */
export const UpdaterStatusSchema = z.object({
  phase: UpdaterPhaseSchema,
  currentVersion: z.string(),
  /** 0 when unknown. */
  currentTimestamp: wholeNumber,
  latestVersion: z.string().optional(),
  latestTimestamp: wholeNumber.optional(),
  channel: z.string().optional(),
  message: z.string().optional(),
  canUpdate: z.boolean().optional(),
  releaseChannelEnabled: z.boolean().optional(),
})
export type UpdaterStatus = z.infer<typeof UpdaterStatusSchema>

/**
 * `progress` is a fraction with both ends included: 0.42 passes, 42 does not.
 */
export const UpdaterProgressSchema = z.object({
  message: z.string(),
  progress: z.number().min(0).max(1),
})
export type UpdaterProgress = z.infer<typeof UpdaterProgressSchema>

export const UpdaterLogEntrySchema = z.object({
  type: z.enum(['info', 'error']),
  message: z.string(),
})
export type UpdaterLogEntry = z.infer<typeof UpdaterLogEntrySchema>

/**
 * `error` may be absent even when `ok` is false, so a failure can come without a text.
 */
export const UpdaterFinishSchema = z.object({
  ok: z.boolean(),
  error: z.string().optional(),
})

export const UpdateDownloadResultSchema = z.object({
  bytes: z.number(),
  version: z.string(),
  installerType: z.enum(['native-updater', 'setup-installer', 'folder-update', 'appimage']),
  /** The installer's path. */
  installer: z.string(),
})
export type UpdateDownloadResult = z.infer<typeof UpdateDownloadResultSchema>

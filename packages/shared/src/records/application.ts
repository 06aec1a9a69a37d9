/*
 * Describes with zod the records that pass around the app's updater, news ticker, download catalog
 * and report forms, and infers each TypeScript type from its schema so that the check and the type
 * cannot drift apart. The object schemas drop keys they do not name, so a new field has to be
 * added here before it survives a parse. Records that describe a state or an answer are mostly
 * loose, with plain strings and optional fields, while requests to download, install or send
 * something carry tighter limits.
 */
import { z } from 'zod'
import { filledText, textOfLength, wholeNumber } from './fields.ts'

export const AboutInfoSchema = z.object({
  version: z.string(),
  /** Milliseconds since 1970. */
  buildTimestamp: wholeNumber,
  shellVersion: z.string(),
  engineVersion: z.string().optional(),
  channel: z.string().optional(),
  isPortable: z.boolean().optional(),
  /** A portable build that carries the setup program of its own version. */
  installAvailable: z.boolean().optional(),
})
export type AboutInfo = z.infer<typeof AboutInfoSchema>

export const UPDATE_RELEASE_CHANNEL_ENABLED = true

export const UpdateChannelSchema = z.enum(['release', 'beta'])
export type UpdateChannel = z.infer<typeof UpdateChannelSchema>

export const UpdaterPhaseSchema = z.enum([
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
 * The schema does not tie the optional fields to the phase: 'available' without a `latestVersion`
 * parses, and so does 'error' without a `message`. Whoever reads a status has to handle their
 * absence in each phase.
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
 * `progress` is a fraction, so half done is 0.5, and a percentage such as 50 is refused.
 * `PackDownloadProgressSchema` sets no range for its own `progress`, so the two are not
 * interchangeable.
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

export const UpdaterFinishSchema = z.object({
  ok: z.boolean(),
  error: z.string().optional(),
})
export type UpdaterFinish = z.infer<typeof UpdaterFinishSchema>

export const UpdateDownloadResultSchema = z.object({
  bytes: z.number(),
  version: z.string(),
  installerType: z.enum(['native-updater', 'setup-installer', 'folder-update', 'appimage']),
  /** The installer's path. */
  installer: z.string(),
})
export type UpdateDownloadResult = z.infer<typeof UpdateDownloadResultSchema>

export const StatusNewsItemSchema = z.object({
  id: z.string(),
  text: z.string(),
  action: z.enum(['none', 'open-updater', 'open-external']).optional(),
  url: z.string().optional(),
})
export type StatusNewsItem = z.infer<typeof StatusNewsItemSchema>

/**
 * `url` may be missing or null here, whereas `StatusNewsItemSchema` takes a missing one but
 * refuses null. The ids differ too, a number here and a string there, so an item has to be
 * converted before it can serve as a status item: id 12 becomes '12' and a null url is left out.
 */
export const NewsTickerApiItemSchema = z.object({
  id: z.number(),
  text: z.string(),
  url: z.string().nullish(),
  sort_order: z.number(),
})
export type NewsTickerApiItem = z.infer<typeof NewsTickerApiItemSchema>

/** The answer of the news service, checked when it arrives. */
export const NewsTickerApiResponseSchema = z.object({
  ok: z.boolean(),
  lang: z.string(),
  items: z.array(NewsTickerApiItemSchema),
  count: z.number(),
  generated_at: z.string(),
})
export type NewsTickerApiResponse = z.infer<typeof NewsTickerApiResponseSchema>

export const PackCatalogTypeSchema = z.enum(['soundpack', 'theme', 'plugin'])
export type PackCatalogType = z.infer<typeof PackCatalogTypeSchema>

export const PackCatalogEntrySchema = z.object({
  catalogId: z.string(),
  type: PackCatalogTypeSchema,
  name: z.string(),
  downloadUrl: z.string(),
  /** 0 when unknown. */
  sizeBytes: z.number(),
  imageUrl: z.string().optional(),
})
export type PackCatalogEntry = z.infer<typeof PackCatalogEntrySchema>

export const PackCatalogListRequestSchema = z.object({
  type: PackCatalogTypeSchema.optional(),
})
export type PackCatalogListRequest = z.infer<typeof PackCatalogListRequestSchema>

/**
 * The addresses must parse as URLs here, while a catalog entry holds them as plain strings. An
 * entry whose `downloadUrl` is '' is therefore still a valid entry, but a download request built
 * from it is refused.
 */
export const PackCatalogDownloadRequestSchema = z.object({
  catalogId: filledText,
  downloadUrl: z.url(),
  imageUrl: z.url().optional(),
})
export type PackCatalogDownloadRequest = z.infer<typeof PackCatalogDownloadRequestSchema>

export const PluginCatalogInstallRequestSchema = z.object({
  catalogId: filledText,
  downloadUrl: z.url(),
  name: z.string().optional(),
})
export type PluginCatalogInstallRequest = z.infer<typeof PluginCatalogInstallRequestSchema>

export const PackDownloadProgressSchema = z.object({
  catalogId: z.string(),
  progress: z.number(),
  message: z.string().optional(),
})
export type PackDownloadProgress = z.infer<typeof PackDownloadProgressSchema>

/**
 * The trimming string is what `textOfLength` builds on, so the parsed text comes out without
 * blanks at its ends. `email` is required here, unlike in a feature request, but nothing beyond
 * its length is asked of it.
 */
export const SendProblemReportSchema = z.object({
  description: textOfLength(1, 7000, z.string().trim()),
  email: textOfLength(1, 254, z.string().trim()),
  attachLogs: z.boolean(),
})
export type SendProblemReport = z.infer<typeof SendProblemReportSchema>

/**
 * `name` and `email` may be left out and then become '', so code after the parse never meets
 * undefined. A default replaces only undefined: null is still refused.
 */
export const SendFeatureRequestSchema = z.object({
  title: textOfLength(1, 160, z.string().trim()),
  description: textOfLength(1, 7800, z.string().trim()),
  name: textOfLength(0, 80, z.string().trim()).default(''),
  email: textOfLength(0, 254, z.string().trim()).default(''),
})
export type SendFeatureRequest = z.infer<typeof SendFeatureRequestSchema>

/** The logs exactly as a problem report would send them. */
export const ProblemReportLogPreviewSchema = z.object({
  files: z.array(z.object({ name: z.string(), content: z.string() })),
})
export type ProblemReportLogPreview = z.infer<typeof ProblemReportLogPreviewSchema>

/**
 * `ok` picks the branch, so `error` can be read only after `ok` has been found false, and a
 * failure without one of the listed codes does not parse. `message` may be null on success but not
 * on failure.
 */
export const ReportSubmitResultSchema = z.discriminatedUnion('ok', [
  z.object({
    ok: z.literal(true),
    message: z.string().nullish(),
    files: z.array(z.string()).optional(),
  }),
  z.object({
    ok: z.literal(false),
    error: z.enum([
      'email_required',
      'email_invalid',
      'description_required',
      'logs_required',
      'no_files',
      'csrf_failed',
      'server',
      'unknown',
      'network',
    ]),
    message: z.string().optional(),
    files: z.array(z.string()).optional(),
  }),
])
export type ReportSubmitResult = z.infer<typeof ReportSubmitResultSchema>

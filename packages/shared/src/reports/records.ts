import { z } from 'zod'
import { textOfLength, wholeNumber } from '../messages/fields.ts'

export const SendProblemReportSchema = z.object({
  description: textOfLength(1, 7000, z.string().trim()),
  email: textOfLength(1, 254, z.string().trim()),
  attachLogs: z.boolean(),
  /** Of the logs that people have looked at: exactly these are sent. */
  previewId: z.string().optional(),
})
export type SendProblemReport = z.infer<typeof SendProblemReportSchema>

export const SendFeatureRequestSchema = z.object({
  title: textOfLength(1, 160, z.string().trim()),
  description: textOfLength(1, 7800, z.string().trim()),
  name: textOfLength(0, 80, z.string().trim()).default(''),
  email: textOfLength(0, 254, z.string().trim()).default(''),
})
export type SendFeatureRequest = z.infer<typeof SendFeatureRequestSchema>

/** A part of a log, in whole lines. `start` tells how many bytes come before it. */
export const LogPieceSchema = z.object({ start: wholeNumber, content: z.string() })
export type LogPiece = z.infer<typeof LogPieceSchema>

/** The logs exactly as a problem report would send them. Of a long one, only the end comes at once. */
export const ProblemReportLogPreviewSchema = z.object({
  id: z.string(),
  files: z.array(LogPieceSchema.extend({ name: z.string() })),
})
export type ProblemReportLogPreview = z.infer<typeof ProblemReportLogPreviewSchema>

/** The lines before those that somebody has already. */
export const EarlierLogPieceSchema = z.object({ previewId: z.string(), name: z.string(), end: wholeNumber })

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

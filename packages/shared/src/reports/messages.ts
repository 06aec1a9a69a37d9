/*
 * Lists the requests for problem reports and feature requests. The preview of the logs comes
 * first: its `id` then fetches earlier lines through 'app.previewEarlierLog' and goes along as
 * `previewId` when the report is sent. Both kinds of report answer with the same result.
 */
import { z } from 'zod'
import { request } from '../messages/operation.ts'
import { nothing } from '../messages/payloads.ts'
import {
  EarlierLogPieceSchema,
  LogPieceSchema,
  ProblemReportLogPreviewSchema,
  ReportSubmitResultSchema,
  SendFeatureRequestSchema,
  SendProblemReportSchema,
} from './records.ts'

export const reports = {
  'app.previewReportLogs': request(nothing, ProblemReportLogPreviewSchema),
  'app.previewEarlierLog': request(EarlierLogPieceSchema, LogPieceSchema),
  'app.sendProblemReport': request(SendProblemReportSchema, ReportSubmitResultSchema),
  'app.sendFeatureRequest': request(SendFeatureRequestSchema, ReportSubmitResultSchema),
  /** Who gets it. */
  'app.getReportHost': request(z.enum(['problem', 'feature']), z.string()),
  /** What is kept of a report. */
  'app.openPrivacyPage': request(nothing, nothing),
}

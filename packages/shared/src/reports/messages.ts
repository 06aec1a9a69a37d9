import { request } from '../messages/operation.ts'
import { nothing } from '../messages/payloads.ts'
import {
  ProblemReportLogPreviewSchema,
  ReportSubmitResultSchema,
  SendFeatureRequestSchema,
  SendProblemReportSchema,
} from './records.ts'

export const reports = {
  'app.previewReportLogs': request(nothing, ProblemReportLogPreviewSchema),
  'app.sendProblemReport': request(SendProblemReportSchema, ReportSubmitResultSchema),
  'app.sendFeatureRequest': request(SendFeatureRequestSchema, ReportSubmitResultSchema),
}

import { join } from 'node:path'
import type { ReportSubmitResult } from '@brondal/shared/reports/records.ts'
import { app, shell } from '@brondal/shell/index.ts'
import { resolveProtocolClientVersion } from '../application/build-stamp.ts'
import type { Subject } from '../application/subject.ts'
import { getLogsDirectory } from '../logging/log-file.ts'
import { openExternalLink } from '../windows/safe-links.ts'
import { uploadFeatureRequest } from './feature-request.ts'
import { bugReportUrl, featureRequestUrl, privacyUrl } from './form-addresses.ts'
import { uploadProblemReport } from './problem-report.ts'
import { logPreviewOf } from './redaction/preview.ts'
import { copyRedactedLogs, redactLogFiles, removeLeftCopies } from './redaction/redacted-logs.ts'
import { findRecentLogs } from './session-logs.ts'

/** What people tell us: what is wrong, and what they miss. */
export const reports = {
  started: removeLeftCopies,
  requests: {
    'app.previewReportLogs': async (_, { application }) =>
      logPreviewOf(application).show(await redactNewestLogs()),
    'app.previewEarlierLog': ({ previewId, name, end }, { application }) =>
      logPreviewOf(application).earlier(previewId, name, end),

    'app.sendProblemReport': async ({ previewId, ...report }, { application }) => {
      const seen = logPreviewOf(application).find(previewId)
      const sent = await uploadProblemReport({
        ...report,
        clientVersion: resolveProtocolClientVersion(),
        // People may look at the logs anew while these are still on their way.
        redactLogs: () => (seen ? copyRedactedLogs(seen) : redactNewestLogs()),
      })
      if (sent.ok) console.info(`[problem-report] sent with ${sent.files?.length ?? 0} log file(s)`)
      else console.info(`[problem-report] not sent: ${sent.error}`)
      if (canBeSentByHand(sent)) {
        shell.openPath(logsDirectory())
        openExternalLink(bugReportUrl())
      }
      return sent
    },

    'app.sendFeatureRequest': async (wish) => {
      const sent = await uploadFeatureRequest({ ...wish, clientVersion: resolveProtocolClientVersion() })
      console.info(sent.ok ? '[feature-request] sent' : `[feature-request] not sent: ${sent.error}`)
      if (canBeSentByHand(sent)) openExternalLink(featureRequestUrl())
      return sent.ok ? { ok: true } : sent
    },

    'app.getReportHost': (report) =>
      new URL(report === 'problem' ? bugReportUrl() : featureRequestUrl()).host,
    'app.openPrivacyPage': () => openExternalLink(privacyUrl()),
  },
} satisfies Subject

const logsDirectory = () => getLogsDirectory() ?? join(app.getPath('userData'), 'logs')
const redactNewestLogs = async () => redactLogFiles(await findRecentLogs(logsDirectory()))

/** The report itself is sound, only nobody has taken it. */
const canBeSentByHand = (sent: ReportSubmitResult) =>
  !sent.ok && ['csrf_failed', 'network', 'server', 'unknown'].includes(sent.error)

/*
 * Sends a described problem together with redacted logs to the bug report form. The input is
 * checked first, so no redacted files are made for a report that is turned down. The files exist
 * only for the sending: whoever supplies `redactLogs` also supplies the `remove` that is called
 * once the submission has ended, well or badly.
 */
import { basename } from 'node:path'
import { isEmailAddress } from '@brondal/shared/reports/email-address.ts'
import type { ReportSubmitResult, SendProblemReport } from '@brondal/shared/reports/records.ts'
import { errorMessage } from '../protocol/errors.ts'
import { bugReportUrl } from './form-addresses.ts'
import { reportOsLabel } from './os-label.ts'
import type { RedactedLogs } from './redaction/redacted-logs.ts'
import type { Fields } from './web-form/multipart.ts'
import { submitReport } from './web-form/submit.ts'

type ProblemReport = Pick<SendProblemReport, 'description' | 'email' | 'attachLogs'> & {
  clientVersion: string
  redactLogs(): Promise<RedactedLogs>
}

/** What people tell of a problem, with the logs of their last sessions. */
export async function uploadProblemReport(given: ProblemReport): Promise<ReportSubmitResult> {
  // The copy carries the trimmed texts, so `describe` gets them without blanks around them.
  const report = { ...given, description: given.description.trim(), email: given.email.trim() }
  if (!report.description) return { ok: false, error: 'description_required' }
  if (!isEmailAddress(report.email)) return { ok: false, error: 'email_invalid' }
  if (!report.attachLogs) return { ok: false, error: 'logs_required' }
  try {
    const { paths: files, remove } = await report.redactLogs()
    if (files.length === 0) return { ok: false, error: 'no_files' }
    try {
      // The `await` keeps `finally` from removing the files while they are still being sent.
      return await submitReport({ fields: describe(report, files), files, address: bugReportUrl() })
    } finally {
      await remove()
    }
  } catch (error) {
    // Failures of the redaction and of the removal end up here too, not only those of the sending.
    return { ok: false, error: 'network', message: errorMessage(error) }
  }
}

/**
 * The form asks for steps that the dialog does not, so these get fixed answers. The description
 * goes in twice, below the version in `problem` and alone in `actual_behavior`.
 */
function describe({ description, email, clientVersion }: ProblemReport, files: string[]): Fields {
  const problem = [
    'Brondal 2 problem report (sent by the user from the client menu).',
    `Client version: ${clientVersion}`,
    '',
    description,
  ]
  const names = files.map((path) => basename(path)).join(', ')
  return {
    guest_name: 'Brondal 2 User',
    guest_email: email,
    os_platform: reportOsLabel(),
    server_version: 'n/a (client report)',
    problem: problem.join('\n').slice(0, 8000),
    steps_1: 'Used Brondal 2 normally.',
    steps_2: 'Noticed the problem described in this report.',
    steps_3: 'Sent this report from Extras > Problem melden in the client.',
    expected_behavior: 'Brondal 2 should work without problems during normal use.',
    actual_behavior: description.slice(0, 4000),
    happens_every_time: 'sometimes',
    error_message: '',
    logs_text: '',
    additional_info: `Sent from the Brondal 2 problem dialog. Redacted logs: ${names}`,
  }
}

import { basename } from 'node:path'
import type { ReportSubmitResult } from '@brondal/shared/reports/records.ts'
import { getAppLocale } from '../../i18n/app-locale.ts'
import { extractCsrf, readOutcome } from './answer-page.ts'
import { type HttpAnswer, httpRequest } from './http-request.ts'
import { buildMultipart, type Fields } from './multipart.ts'

const USER_AGENT = 'Brondal2-CrashReporter/1.0'

type Submission = {
  fields: Fields
  files?: string[]
  /** Of the form's page. */
  address: string
  timeoutMs?: number
  signal?: AbortSignal
  /** Hears how much has gone, from 0 to 1. */
  progress?(share: number): void
}

/** Fills in a web form as a browser does: opens its page, sends it with the page's token, and reads what follows. */
export async function submitReport(submission: Submission): Promise<ReportSubmitResult> {
  const { files = [], address, timeoutMs, signal, progress } = submission
  const form = new URL(address)
  const ask = (url: URL, asked: Parameters<typeof httpRequest>[1] = {}) =>
    httpRequest(url, {
      ...asked,
      headers: {
        Accept: 'text/html',
        'Accept-Language': getAppLocale(),
        'User-Agent': USER_AGENT,
        ...asked.headers,
      },
      timeoutMs,
      signal,
    })

  const page = await ask(form)
  const token = extractCsrf(page.text)
  const cookie = cookiesOf(page)
  if (!token || !cookie) return { ok: false, error: 'csrf_failed' }

  // People do not see the field "website". Whatever fills it in is a program that spreads advertisements.
  const fields = { csrf_token: token, website: '', ...submission.fields }
  const { contentType, ...body } = await buildMultipart(fields, files, progress)
  const headers = { 'Content-Type': contentType, Cookie: cookie, Referer: address }
  let answer = await ask(form, { method: 'POST', headers, body })

  const next = redirectOf(answer, form)
  if (next) answer = await ask(next, { headers: { Cookie: cookiesOf(answer) || cookie } })
  const names = files.map((path) => basename(path))
  const outcome = readOutcome(answer.text, answer.status)
  return outcome.ok || outcome.error === 'unknown' ? { ...outcome, files: names } : outcome
}

function cookiesOf({ headers }: HttpAnswer): string {
  const pairs = (headers['set-cookie'] ?? []).map((cookie) => cookie.split(';')[0]!.trim())
  return pairs.filter(Boolean).join('; ')
}

/** Only to the server that has the report. */
function redirectOf({ status, headers }: HttpAnswer, form: URL): URL | undefined {
  if (status < 300 || status > 399 || !headers.location) return undefined
  const next = URL.parse(headers.location, form.href)
  return next?.origin === form.origin ? next : undefined
}

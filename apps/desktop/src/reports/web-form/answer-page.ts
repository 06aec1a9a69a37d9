const LONGEST_NOTICE = 500
const THANKS = /bug_success_title|bug-success|Danke, ist raus|(?:Your r|R)eport is in|ist bei uns angekommen/i
const OTHER_THANKS = /danke|thank you|erfolgreich|submitted/i

export type Outcome =
  { ok: true; message: string | null } | { ok: false; error: 'server' | 'unknown'; message: string }

/** What proves to the form that its page was opened before. */
export function extractCsrf(page: string): string | undefined {
  return /\bname=(["'])csrf_token\1\s+value=(["'])((?:(?!\2).)+)\2/i.exec(page)?.[3]
}

/** How the page that follows a form tells that it was taken, or why not. */
export function readOutcome(page: string, status: number): Outcome {
  const refusal = noticeOf(page, 'fr-error')
  if (refusal !== undefined) return { ok: false, error: 'server', message: refusal }
  const success = noticeOf(page, 'fr-success')
  if (success !== undefined) return { ok: true, message: success }
  // A failure may thank as well, or say that "the submitted data is too large".
  if (status < 400) {
    if (THANKS.test(page)) {
      const thanks = page.matchAll(/>([^<>]*)</g).find(([, text = '']) => /danke/i.test(text))
      return { ok: true, message: thanks ? asText(thanks[1]!) : 'Report submitted' }
    }
    if (!/fr-error/i.test(page) && OTHER_THANKS.test(page)) return { ok: true, message: null }
  }
  return { ok: false, error: 'unknown', message: `HTTP ${status}` }
}

function noticeOf(page: string, kind: string): string | undefined {
  const notice = new RegExp(`<div\\s+class="${kind}"[^<>]*>`).exec(page)
  if (!notice) return undefined
  const start = notice.index + notice[0].length
  const end = page.indexOf('</div', start)
  return asText(page.slice(start, end < 0 ? undefined : end))
}

const SIGNS: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ' }

/** Whatever a server says is shown as text, so its signs are to be read as such. */
function asText(markup: string): string {
  return markup
    .slice(0, 10 * LONGEST_NOTICE)
    .replace(/<[^<>]*>/g, '')
    .replace(/&(?:#(\d{1,6})|([a-z]{2,4}));/g, (found, code?: string, name = '') =>
      code ? String.fromCodePoint(Number(code)) : (SIGNS[name] ?? found),
    )
    .trim()
    .slice(0, LONGEST_NOTICE)
}

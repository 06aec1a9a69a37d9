import { isEmailAddress } from '@brondal/shared/reports/email-address.ts'
import type { Answer, Ask, Route } from '../http.ts'
import { Refusal } from '../refusal.ts'
import type { ReportKind } from './folder.ts'
import type { FormData } from './form-data.ts'
import { bugReportPage, featureRequestPage, privacyPage, type Shown } from './pages.ts'
import { mustHaveToken } from './token.ts'

/** What people tell of problems and miss. The program fills in the same forms as they do. */
export const reportRoutes: Record<string, Route> = {
  'GET /datenschutz': privacyPage,
  ...formRoutes('/bug-report', bugReportPage, {
    name: 'problem',
    check({ fields: { problem = '', guest_email = '' }, files }) {
      if (!problem.trim()) throw new Refusal('report.problemMissing')
      if (!isEmailAddress(guest_email.trim())) throw new Refusal('account.emailInvalid')
      if (files.length === 0) throw new Refusal('report.filesMissing')
    },
  }),
  ...formRoutes('/feature-requests', featureRequestPage, {
    name: 'wish',
    check({ fields: { title = '', description = '', guest_email = '' } }) {
      if (!title.trim() || !description.trim()) throw new Refusal('report.wishMissing')
      if (guest_email.trim() && !isEmailAddress(guest_email.trim())) throw new Refusal('account.emailInvalid')
    },
  }),
}

type Page = (ask: Ask, shown?: Shown) => Answer

function formRoutes(
  path: string,
  page: Page,
  kind: Pick<ReportKind, 'name' | 'check'>,
): Record<string, Route> {
  return {
    [`GET ${path}`]: (ask) => page(ask, { isSent: ask.url.searchParams.has('sent') }),
    [`POST ${path}`]: async (ask) => {
      let fields: FormData['fields'] = {}
      try {
        await ask.community.reports.take(ask.request, ask.address, {
          ...kind,
          mustBeSound(given) {
            fields = given
            mustHaveToken(ask, given)
            // People do not see this field.
            if (given.website) throw new Refusal('request.invalid')
          },
        })
        // A page that is loaded anew sends nothing again.
        return { status: 303, headers: { Location: `${path}?sent` } }
      } catch (error) {
        if (!(error instanceof Refusal)) throw error
        return page(ask, { error: ask.say(error.key, error.params), status: error.status, fields })
      }
    },
  }
}

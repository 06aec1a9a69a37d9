import { communityUrl } from '@brondal/forum-trust/community-url.ts'
import { app } from '@brondal/shell/app.ts'

/** The forms to which reports go. People fill in the same ones by hand when that fails. */
export const bugReportUrl = () => override('BRONDAL_BUG_REPORT_URL') ?? `${communityUrl()}/bug-report`
export const featureRequestUrl = () =>
  override('BRONDAL_FEATURE_REQUEST_URL') ?? `${communityUrl()}/feature-requests`

/** What is kept of a report. */
export const privacyUrl = () => `${communityUrl()}/datenschutz`

/** Nothing in the environment leads the reports of an installed program elsewhere. */
function override(name: string): string | undefined {
  return app.isPackaged ? undefined : process.env[name]?.trim() || undefined
}

/*
 * Trims and checks a wish, fits it to the form's fields and hands it to the shared submission. Bad
 * input comes back as an error code before anything is sent.
 */
import { isEmailAddress } from '@brondal/shared/reports/email-address.ts'
import type { ReportSubmitResult, SendFeatureRequest } from '@brondal/shared/reports/records.ts'
import { errorMessage } from '../protocol/errors.ts'
import { featureRequestUrl } from './form-addresses.ts'
import { submitReport } from './web-form/submit.ts'

/** What people miss. */
export async function uploadFeatureRequest(
  wish: SendFeatureRequest & { clientVersion: string },
): Promise<ReportSubmitResult> {
  // Trimmed before the checks, so a title of blanks alone counts as missing.
  const [title, description] = [wish.title.trim(), wish.description.trim()]
  const email = wish.email.trim()
  if (!title || !description) return { ok: false, error: 'description_required' }
  // An address is optional here: an empty one passes.
  if (email && !isEmailAddress(email)) return { ok: false, error: 'email_invalid' }
  const fields = {
    action: 'submit',
    guest_name: wish.name.trim().slice(0, 80),
    guest_email: email,
    category: 'brd2_client',
    title: title.slice(0, 160),
    description: `${description}\n\n(sent from Brondal 2 ${wish.clientVersion})`.slice(0, 8000),
  }
  try {
    // Without `await`, a rejection would get past this `catch`.
    return await submitReport({ fields, address: featureRequestUrl() })
  } catch (error) {
    return { ok: false, error: 'network', message: errorMessage(error) }
  }
}

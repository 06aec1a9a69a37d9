import { PRODUCT } from '@brondal/shared/product.ts'
import type { Answer, Ask } from '../http.ts'
import { plain, webPage } from '../web-page.ts'
import { tokenOf } from './token.ts'

export type Shown = {
  /** The report has come. */
  isSent?: boolean
  error?: string
  status?: number
  /** What somebody has filled in already. */
  fields?: Record<string, string>
}

export const bugReportPage = (ask: Ask, shown: Shown = {}) =>
  formPage(ask, shown, {
    path: '/bug-report',
    title: ask.say('report.bug'),
    intro: ask.say('report.bugIntro'),
    thanks: ask.say('report.bugThanks'),
    fields: [
      textArea(ask.say('report.problem'), 'problem', shown),
      emailField(ask.say('report.email'), shown, 'required'),
      `<label>${plain(ask.say('report.files'))}
<input name="log_files[]" type="file" multiple required accept=".log,.txt,.json,.dmp">
<small>${plain(ask.say('report.filesHint'))}</small></label>`,
    ],
  })

export const featureRequestPage = (ask: Ask, shown: Shown = {}) =>
  formPage(ask, shown, {
    path: '/feature-requests',
    title: ask.say('report.feature'),
    intro: ask.say('report.featureIntro'),
    thanks: ask.say('report.featureThanks'),
    fields: [
      `<label>${plain(ask.say('report.title'))}
<input name="title" value="${plain(shown.fields?.title)}" required maxlength="160"></label>`,
      textArea(ask.say('report.description'), 'description', shown),
      `<label>${plain(ask.say('report.name'))}
<input name="guest_name" value="${plain(shown.fields?.guest_name)}" maxlength="80" autocomplete="name"></label>`,
      emailField(ask.say('report.emailOptional'), shown),
    ],
  })

export const privacyPage = (ask: Ask): Answer =>
  webPage(ask, {
    title: ask.say('privacy.title'),
    body: (['privacy.reports', 'privacy.logs', 'privacy.account', 'privacy.end'] as const)
      .map((key) => `<p>${plain(ask.say(key, { support: PRODUCT.supportAddress }))}</p>`)
      .join('\n'),
  })

type Form = { path: string; title: string; intro: string; thanks: string; fields: string[] }

/** Programs read the notice by its class, which stands first. */
function formPage(ask: Ask, { isSent, error, status }: Shown, form: Form): Answer {
  const { token, headers } = tokenOf(ask)
  const body = `${isSent ? `<div class="fr-success" role="status">${plain(form.thanks)}</div>` : ''}
${error ? `<div class="fr-error" role="alert">${plain(error)}</div>` : ''}
<p>${plain(form.intro)}</p>
<form method="post" action="${form.path}" enctype="multipart/form-data">
<input type="hidden" name="csrf_token" value="${token}">
<input name="website" hidden autocomplete="off">
${form.fields.join('\n')}
<button>${plain(ask.say('report.send'))}</button>
<small><a href="/datenschutz">${plain(ask.say('privacy.title'))}</a></small>
</form>`
  return webPage(ask, { title: form.title, body, status, headers })
}

const textArea = (label: string, name: string, { fields }: Shown) =>
  `<label>${plain(label)}
<textarea name="${name}" rows="6" required maxlength="8000">\n${plain(fields?.[name])}</textarea></label>`

const emailField = (label: string, { fields }: Shown, required = '') =>
  `<label>${plain(label)}
<input name="guest_email" value="${plain(fields?.guest_email)}" type="email" ${required} maxlength="254" autocomplete="email"></label>`

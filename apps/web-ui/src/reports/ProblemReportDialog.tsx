import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { isEmailAddress } from '@brondal/shared/reports/email-address.ts'
import type { ProblemReportLogPreview, ReportSubmitResult } from '@brondal/shared/reports/records.ts'
import { useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { useBegunText } from '../page/begun.ts'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import type { DialogProps } from '../store/subject.ts'
import { LogPreview } from './LogPreview.tsx'
import { ReportDialog, useReportHost } from './ReportDialog.tsx'

type Failure = Extract<ReportSubmitResult, { ok: false }>

const FAILURES: { [Error in Failure['error']]?: TextKey } = {
  description_required: 'problemReport.descriptionRequired',
  email_invalid: 'problemReport.emailInvalid',
  logs_required: 'problemReport.attachLogsHint',
  no_files: 'problemReport.noLogs',
  csrf_failed: 'problemReport.connectionFailed',
  network: 'problemReport.connectionFailed',
}

/** What is wrong, with the logs of the last sessions. People can read before what is sent of these. */
export function ProblemReportDialog({ onClose }: DialogProps<true>) {
  const t = useT()
  const host = useReportHost('problem')
  const [description, setDescription] = useBegunText('problemReport')
  const [email, setEmail] = useState('')
  const [attachLogs, setAttachLogs] = useState(false)
  const [preview, setPreview] = useState<ProblemReportLogPreview>()
  const [isPreviewShown, setPreviewShown] = useState(false)
  const [isLoading, setLoading] = useState(false)
  const [previewError, setPreviewError] = useState('')

  async function send() {
    if (!isEmailAddress(email.trim())) return failed(t('problemReport.emailInvalid'))
    const report = { description, email: email.trim(), attachLogs, previewId: preview?.id }
    try {
      const sent = await brondalInvoke('app.sendProblemReport', report)
      if (!sent.ok) {
        const { error, message = error } = sent
        return failed(t(FAILURES[error] ?? 'problemReport.serverFailed', { error: message }))
      }
      setDescription('')
      const files = (sent.files ?? []).join(', ')
      return { kind: 'success' as const, message: t('problemReport.successWithFiles', { files }) }
    } catch (error) {
      return failed(t('problemReport.serverFailed', { error: errorText(error) }))
    } finally {
      setAttachLogs(false)
    }
  }

  async function togglePreview() {
    if (isLoading) return
    setPreviewError('')
    if (isPreviewShown) return setPreviewShown(false)
    // Long logs take some seconds.
    setLoading(true)
    try {
      setPreview(await brondalInvoke('app.previewReportLogs'))
      setPreviewShown(true)
    } catch (error) {
      setPreviewError(t('problemReport.previewFailed', { error: errorText(error) }))
    }
    setLoading(false)
  }

  const previewAct = isPreviewShown ? 'problemReport.previewHide' : 'problemReport.previewButton'

  return (
    <ReportDialog
      title={t('problemReport.title')}
      icon="client-send_complaint"
      texts={{
        privacy: host && t('problemReport.privacy', { host }),
        privacyLink: t('problemReport.privacyLink'),
        send: t('problemReport.send'),
        sending: t('problemReport.sending'),
      }}
      canSend={description.trim() !== '' && attachLogs}
      onSend={send}
      onClose={onClose}
    >
      <label className="field">
        {t('problemReport.descriptionLabel')}
        <textarea
          rows={4}
          maxLength={7000}
          placeholder={t('problemReport.descriptionPlaceholder')}
          value={description}
          onChange={({ target }) => setDescription(target.value)}
        />
      </label>
      <label className="field">
        {t('problemReport.emailLabel')}
        <input
          type="email"
          required
          maxLength={254}
          autoComplete="email"
          placeholder={t('problemReport.emailPlaceholder')}
          value={email}
          onChange={({ target }) => setEmail(target.value)}
        />
      </label>
      <div className="report-logs">
        <label className="check">
          <input
            type="checkbox"
            checked={attachLogs}
            onChange={({ target }) => setAttachLogs(target.checked)}
          />
          {t('problemReport.attachLogs')}
        </label>
        <small className="muted">{t('problemReport.attachLogsHint')}</small>
        <button type="button" data-only-shows aria-expanded={isPreviewShown} onClick={togglePreview}>
          {t(isLoading ? 'common.loading' : previewAct)}
        </button>
      </div>
      <ErrorMessage>{previewError}</ErrorMessage>
      {isPreviewShown && preview && <LogPreview key={preview.id} preview={preview} />}
    </ReportDialog>
  )
}

const failed = (message: string) => ({ kind: 'error' as const, message })

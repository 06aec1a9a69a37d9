import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { isEmailAddress } from '@brondal/shared/reports/email-address.ts'
import type { ReportSubmitResult } from '@brondal/shared/reports/records.ts'
import { useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { useBegunText } from '../page/begun.ts'
import type { DialogProps } from '../store/subject.ts'
import { ReportDialog, useReportHost } from './ReportDialog.tsx'

type Failure = Extract<ReportSubmitResult, { ok: false }>

const FAILURES: { [Error in Failure['error']]?: TextKey } = {
  description_required: 'featureRequest.required',
  email_invalid: 'featureRequest.emailInvalid',
  csrf_failed: 'featureRequest.connectionFailed',
  network: 'featureRequest.connectionFailed',
}

/** What people miss. Others read it too, so it is written in English. */
export function FeatureRequestDialog({ onClose }: DialogProps<true>) {
  const t = useT()
  const host = useReportHost('feature')
  const [title, setTitle] = useState('')
  const [description, setDescription] = useBegunText('featureRequest')
  const [name, setName] = useState('')
  const [email, setEmail] = useState('')

  async function send() {
    const address = email.trim()
    if (address && !isEmailAddress(address)) return failed(t('featureRequest.emailInvalid'))
    try {
      const sent = await brondalInvoke('app.sendFeatureRequest', { title, description, name, email: address })
      if (!sent.ok) {
        const { error, message = error } = sent
        return failed(t(FAILURES[error] ?? 'featureRequest.serverFailed', { error: message }))
      }
      setTitle('')
      setDescription('')
      return { kind: 'success' as const, message: t('featureRequest.success') }
    } catch (error) {
      return failed(t('featureRequest.failed', { error: errorText(error) }))
    }
  }

  return (
    <ReportDialog
      title={t('featureRequest.title')}
      icon="client-present"
      texts={{
        privacy: t('featureRequest.privacy'),
        privacyLink: t('featureRequest.privacyLink'),
        send: t('featureRequest.send'),
        sending: t('featureRequest.sending'),
      }}
      canSend={title.trim() !== '' && description.trim() !== ''}
      onSend={send}
      onClose={onClose}
    >
      <p>{host && t('featureRequest.intro', { host })}</p>
      <label className="field">
        {t('featureRequest.titleLabel')}
        <input
          lang="en"
          spellCheck
          maxLength={160}
          placeholder={t('featureRequest.titlePlaceholder')}
          value={title}
          onChange={({ target }) => setTitle(target.value)}
        />
      </label>
      <label className="field">
        {t('featureRequest.descriptionLabel')}
        <textarea
          lang="en"
          spellCheck
          rows={5}
          maxLength={7800}
          placeholder={t('featureRequest.descriptionPlaceholder')}
          value={description}
          onChange={({ target }) => setDescription(target.value)}
        />
      </label>
      <label className="field">
        {t('featureRequest.nameLabel')}
        <input
          maxLength={80}
          autoComplete="name"
          placeholder={t('featureRequest.teamOnlyPlaceholder')}
          value={name}
          onChange={({ target }) => setName(target.value)}
        />
      </label>
      <label className="field">
        {t('featureRequest.emailLabel')}
        <input
          type="email"
          maxLength={254}
          autoComplete="email"
          placeholder={t('featureRequest.emailPlaceholder')}
          value={email}
          onChange={({ target }) => setEmail(target.value)}
        />
      </label>
    </ReportDialog>
  )
}

const failed = (message: string) => ({ kind: 'error' as const, message })

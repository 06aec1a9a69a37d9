import { useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import type { ToolProps } from '../tool-frame/request.ts'
import { ToolFrame } from '../tool-frame/ToolFrame.tsx'
import { useTool } from '../tool-frame/use-tool.ts'

const LONGEST_SUBJECT = 100

/** Writes to somebody who reads it when they come to the server. */
export function OfflineMessageForm({ target, onClose }: ToolProps<'offlineMessageForm'>) {
  const t = useT()
  const { ask, act } = useTool()
  const [subject, setSubject] = useState('')
  const [message, setMessage] = useState('')
  const { mode, targetUid, targetName } = target
  const written = { recipientUid: targetUid, subject: subject.trim(), message: message.trim() }
  return (
    <ToolFrame
      mode={mode}
      width={480}
      act={t('adminTools.sendMessage')}
      canConfirm={written.subject !== '' && written.message !== ''}
      onConfirm={() => act(ask('connection.sendOfflineMessage', written))}
      onClose={onClose}
    >
      <p>{t('adminTools.messageTo', { name: targetName || targetUid })}</p>
      <label className="field">
        {t('adminTools.subject')}
        <input
          value={subject}
          maxLength={LONGEST_SUBJECT}
          autoComplete="off"
          onChange={({ target }) => setSubject(target.value)}
        />
      </label>
      <label className="field">
        {t('adminTools.message')}
        <textarea rows={6} value={message} onChange={({ target }) => setMessage(target.value)} />
      </label>
    </ToolFrame>
  )
}

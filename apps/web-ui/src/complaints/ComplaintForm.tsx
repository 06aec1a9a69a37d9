import { useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import type { ToolProps } from '../tool-frame/request.ts'
import { ToolFrame } from '../tool-frame/ToolFrame.tsx'
import { useTool } from '../tool-frame/use-tool.ts'

const MOST_CHARACTERS = 2000

/** Tells the people who look after the server about somebody. */
export function ComplaintForm({ target, onClose }: ToolProps<'complaintForm'>) {
  const t = useT()
  const { ask, act } = useTool()
  const [reason, setReason] = useState('')
  const { mode, targetDatabaseId, targetName } = target
  return (
    <ToolFrame
      mode={mode}
      width={480}
      act={t('adminTools.submitComplaint')}
      canConfirm={reason.trim() !== ''}
      onConfirm={() => act(ask('connection.addComplaint', { targetDatabaseId, message: reason.trim() }))}
      onClose={onClose}
    >
      <p>{t('adminTools.complaintTarget', { name: targetName })}</p>
      <label className="field">
        {t('adminTools.reason')}
        <textarea
          rows={5}
          maxLength={MOST_CHARACTERS}
          value={reason}
          onChange={({ target }) => setReason(target.value)}
        />
      </label>
    </ToolFrame>
  )
}

import { useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'

/** Turns a code into a badge of the account. */
export function ForumBadgeRedeemDialog({ onClose }: { onClose(): void }) {
  const t = useT()
  const [code, setCode] = useState('')
  return (
    <ModalDialog
      title={t('settings.forum.redeemTitle')}
      act={t('settings.forum.redeem')}
      canConfirm={code.trim() !== ''}
      onConfirm={() => brondalInvoke('forum.redeemBadge', { code: code.trim() })}
      onClose={onClose}
    >
      <label className="field">
        {t('settings.forum.codeLabel')}
        <input
          value={code}
          autoComplete="off"
          spellCheck={false}
          onChange={({ target }) => setCode(target.value)}
        />
      </label>
    </ModalDialog>
  )
}

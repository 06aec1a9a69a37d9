import { useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'

/** Turns a code into a badge of the account. */
export function ForumBadgeRedeemDialog({
  onNoRoom,
  onClose,
}: {
  /** The badge is theirs, but other ones fill all slots. It takes over from this dialog. */
  onNoRoom(): void
  onClose(): void
}) {
  const t = useT()
  const [code, setCode] = useState('')

  async function redeem() {
    const { badges, redeemed } = await brondalInvoke('forum.redeemBadge', { code: code.trim() })
    if (!redeemed || badges.some(({ id }) => id === redeemed.id)) return true
    onNoRoom()
    return false
  }

  return (
    <ModalDialog
      title={t('settings.forum.redeemTitle')}
      act={t('settings.forum.redeem')}
      canConfirm={code.trim() !== ''}
      onConfirm={redeem}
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

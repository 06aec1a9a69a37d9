import { useState } from 'react'
import { DurationInput } from '../dialogs/DurationInput.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { useShownTab } from '../store/client-store.ts'
import type { DialogProps } from '../store/subject.ts'
import { currentClientId } from './current-client-id.ts'
import { ReasonDialog } from './ReasonDialog.tsx'

export type BanRequest = { clientId?: number; uniqueId?: string; nickname: string }

/** Asks why and for how long somebody is banned. Who has left is banned by their unique id. */
export function BanClientDialog({ target, onClose }: DialogProps<BanRequest>) {
  const t = useT()
  const { ask } = useShownTab()
  const [durationSeconds, setDurationSeconds] = useState(0)
  const { uniqueId, nickname: name } = target
  return (
    <ReasonDialog
      icon="client-ban_client"
      category="ban"
      title={t('moderation.banTitle')}
      lead={t('moderation.banBody', { name })}
      reasonLabel={t('moderation.banReasonLabel')}
      act={t('context.user.ban')}
      onConfirm={async (reason) => {
        const clientId = currentClientId(target)
        if (clientId) await ask('connection.banClient', { clientId, reason, durationSeconds })
        else if (uniqueId) await ask('connection.addBan', { uid: uniqueId, reason, durationSeconds })
        else throw new Error(t('moderation.clientGone', { name }))
      }}
      onClose={onClose}
    >
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the duration's field is its control. */}
      <label className="field">
        {t('moderation.banDurationLabel')}
        <DurationInput seconds={durationSeconds} onChange={setDurationSeconds} />
      </label>
    </ReasonDialog>
  )
}

import { useState } from 'react'
import { NumberInput } from '../dialogs/NumberInput.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore } from '../store/client-store.ts'
import type { BanRequest } from '../store/state.ts'
import { ReasonDialog } from './ReasonDialog.tsx'

/** Asks why and for how long somebody is banned. */
export function BanClientDialog() {
  const request = useClientStore((state) => state.banRequest)
  if (!request) return null
  // What was typed about one is not said about the next.
  return <BanForm key={`${request.clientId} ${request.uniqueId} ${request.nickname}`} request={request} />
}

function BanForm({ request }: { request: BanRequest }) {
  const t = useT()
  const { confirmBanRequest, clearBanRequest } = useClientStore.getState()
  const [seconds, setSeconds] = useState(0)
  return (
    <ReasonDialog
      icon="client-ban_client"
      category="ban"
      texts={{
        title: t('moderation.banTitle'),
        lead: t('moderation.banBody', { name: request.nickname }),
        reasonLabel: t('moderation.banReasonLabel'),
        confirm: t('context.user.ban'),
        failed: t('moderation.banFailed'),
      }}
      onConfirm={(reason) => confirmBanRequest(reason, seconds)}
      onCancel={clearBanRequest}
    >
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the number field is its control. */}
      <label className="field">
        {t('moderation.banDurationLabel')}
        <NumberInput value={seconds} step={1} onChange={setSeconds} />
      </label>
    </ReasonDialog>
  )
}

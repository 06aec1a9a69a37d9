import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore } from '../store/client-store.ts'
import { ReasonDialog } from './ReasonDialog.tsx'

const FROM_CHANNEL = 4

/** Asks why somebody has to leave their channel, or the server. */
export function KickReasonDialog() {
  const t = useT()
  const request = useClientStore((state) => state.kickRequest)
  const { confirmKickRequest, clearKickRequest } = useClientStore.getState()
  if (!request) return null
  const { clientId, reasonId, nickname: name } = request
  const isFromChannel = reasonId === FROM_CHANNEL
  return (
    <ReasonDialog
      // What was typed about one is not said about the next.
      key={`${clientId} ${reasonId}`}
      icon={isFromChannel ? 'client-kick_channel' : 'client-kick_server'}
      category="kick"
      texts={{
        title: t(isFromChannel ? 'moderation.kickChannelTitle' : 'moderation.kickServerTitle'),
        lead: t(isFromChannel ? 'moderation.kickChannelBody' : 'moderation.kickServerBody', { name }),
        reasonLabel: t('moderation.kickReasonLabel'),
        confirm: t(isFromChannel ? 'context.user.kickChannel' : 'context.user.kickServer'),
        failed: t('moderation.kickFailed'),
      }}
      onConfirm={confirmKickRequest}
      onCancel={clearKickRequest}
    />
  )
}

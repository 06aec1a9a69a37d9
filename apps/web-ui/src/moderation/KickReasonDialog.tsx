import { useT } from '../i18n/I18nProvider.tsx'
import { useShownTab } from '../store/client-store.ts'
import type { DialogProps } from '../store/subject.ts'
import { clientIdToReach } from './current-client-id.ts'
import { ReasonDialog } from './ReasonDialog.tsx'

const FROM_CHANNEL = 4

export type KickRequest = { clientId: number; uniqueId?: string; nickname: string; reasonId: 4 | 5 }

/** Asks why somebody has to leave their channel, or the server. */
export function KickReasonDialog({ target, onClose }: DialogProps<KickRequest>) {
  const t = useT()
  const { ask } = useShownTab()
  const { reasonId, nickname: name } = target
  const isFromChannel = reasonId === FROM_CHANNEL
  return (
    <ReasonDialog
      icon={isFromChannel ? 'client-kick_channel' : 'client-kick_server'}
      category="kick"
      title={t(isFromChannel ? 'moderation.kickChannelTitle' : 'moderation.kickServerTitle')}
      lead={t(isFromChannel ? 'moderation.kickChannelBody' : 'moderation.kickServerBody', { name })}
      reasonLabel={t('moderation.kickReasonLabel')}
      act={t(isFromChannel ? 'context.user.kickChannel' : 'context.user.kickServer')}
      onConfirm={async (reason) => {
        await ask('connection.kickClient', { clientId: clientIdToReach(target), reasonId, reason })
      }}
      onClose={onClose}
    />
  )
}

import { useEffect, useState } from 'react'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { currentClientId } from '../moderation/current-client-id.ts'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { useClientStore, useShownTab } from '../store/client-store.ts'
import type { DialogProps } from '../store/subject.ts'
import { uidForClientClid } from '../store/walk-tree.ts'
import { Address } from './Address.tsx'
import { ConnectionTrend } from './ConnectionTrend.tsx'
import './connection-info.css'
import { Facts } from './Facts.tsx'
import { formatDuration } from './format.ts'
import { TrafficTabs } from './TrafficTabs.tsx'
import { useStatistics } from './use-statistics.ts'

export type ClientConnectionTarget = { clientId: number; nickname: string }

/** Somebody's connection, as the server measures it. */
export function ClientConnectionInfoDialog({ target, onClose }: DialogProps<ClientConnectionTarget>) {
  const t = useT()
  const { ask } = useShownTab()
  const { clientId, nickname } = target
  useCloseWhenGone(clientId, onClose)
  const { info, error, samples } = useStatistics(
    () => ask('connection.getClientConnectionInfo', { clientId }),
    ({ pingMs, total }) => ({ ping: pingMs, loss: total.packetLossTotalPercent }),
    t('connInfo.client.noData'),
  )
  return (
    <ModalDialog
      title={t('connInfo.client.titleWithNick', { nickname: info?.nickname ?? nickname })}
      icon="client-about"
      width={520}
      onClose={onClose}
    >
      {!info && !error && <p className="muted">{t('common.loading')}</p>}
      {info && (
        <>
          <Facts
            facts={[
              [t('connInfo.client.clientName'), info.nickname],
              [t('connInfo.client.connectionDuration'), formatDuration(info.connectedTimeMs)],
              [t('connInfo.client.idleSince'), formatDuration(info.idleTimeMs)],
              [
                `${t('infoPanel.ping')}:`,
                `${Math.round(info.pingMs)} ms ± ${info.pingDeviationMs.toFixed(1)}`,
              ],
              [
                t('connInfo.client.clientAddress'),
                info.address ? <Address key="address" address={info.address} /> : t('connInfo.client.hidden'),
              ],
            ]}
          />
          <ConnectionTrend samples={samples} />
          <TrafficTabs info={info} />
        </>
      )}
      <ErrorMessage>{error}</ErrorMessage>
    </ModalDialog>
  )
}

/** Servers give the client id of whoever leaves to the next one. */
function useCloseWhenGone(clientId: number, onClose: () => void) {
  const [person] = useState(() => {
    const uniqueId = uidForClientClid(useClientStore.getState().tree, clientId)
    return { clientId, uniqueId: uniqueId ?? undefined }
  })
  const isThere = useClientStore(() => currentClientId(person) === clientId)
  useEffect(() => {
    if (!isThere) onClose()
  }, [isThere, onClose])
}

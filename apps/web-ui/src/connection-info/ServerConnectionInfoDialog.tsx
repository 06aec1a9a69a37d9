import type { ServerConnectionInfo } from '@brondal/shared/connection-info/records.ts'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { useShownTab } from '../store/client-store.ts'
import type { DialogProps } from '../store/subject.ts'
import { Address } from './Address.tsx'
import { ConnectionTrend } from './ConnectionTrend.tsx'
import './connection-info.css'
import { Facts } from './Facts.tsx'
import { formatBytes, formatPercent, formatRate } from './format.ts'
import { TrafficTable } from './TrafficTable.tsx'
import { type ConnectionTrendSample, useStatistics } from './use-statistics.ts'

/** The own connection to the server, as it is now. */
export function ServerConnectionInfoDialog({ onClose }: DialogProps<true>) {
  const t = useT()
  const { ask } = useShownTab()
  const { info, error, samples } = useStatistics(
    () => ask('connection.getServerConnectionInfo'),
    ({ pingMs, packetLossPercent }) => ({ ping: pingMs, loss: packetLossPercent }),
  )
  return (
    <ModalDialog title={t('connInfo.server.title')} icon="client-server_log" width={600} onClose={onClose}>
      <ErrorMessage>{error}</ErrorMessage>
      {!info && !error && <p className="muted">{t('common.loading')}</p>}
      {info && !error && <ServerConnection info={info} samples={samples} />}
    </ModalDialog>
  )
}

function ServerConnection({
  info,
  samples,
}: {
  info: ServerConnectionInfo
  samples: ConnectionTrendSample[]
}) {
  const t = useT()
  return (
    <>
      <Facts
        facts={[
          [`${t('serverList.columnName')}:`, info.name],
          [`${t('infoPanel.version')}:`, info.version],
          [`${t('infoPanel.platform')}:`, info.platform],
          [`${t('infoPanel.license')}:`, info.license],
          ['Uptime:', info.uptime],
          [`${t('infoPanel.address')}:`, <Address key="address" address={info.address} />],
          [t('connInfo.server.avgPing'), `${Math.round(info.pingMs)} ms`],
          [t('connInfo.server.avgPacketLoss'), formatPercent(info.packetLossPercent)],
        ]}
      />
      <ConnectionTrend samples={samples} />
      <TrafficTable
        counters={info}
        fileTransfers={[
          [
            t('connInfo.server.filetransferBandwidth'),
            formatRate(info.filetransferBandwidthReceived),
            formatRate(info.filetransferBandwidthSent),
          ],
          [
            t('connInfo.server.filetransferBytes'),
            formatBytes(info.filetransferBytesReceived),
            formatBytes(info.filetransferBytesSent),
          ],
        ]}
      />
    </>
  )
}

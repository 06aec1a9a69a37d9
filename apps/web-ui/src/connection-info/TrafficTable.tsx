import type { ClientConnectionStreamStats } from '@brondal/shared/connection-info/records.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { formatBytes, formatCount, formatPercent, formatRate } from './format.ts'

type Counters = Omit<ClientConnectionStreamStats, `packetLoss${string}`>
type Row = [label: string, incoming: string, outgoing: string, total?: string]

/** What has come in and gone out. */
export function TrafficTable({
  counters,
  loss,
  fileTransfers = [],
}: {
  counters: Counters
  /** Where the server tells it for each direction. */
  loss?: Pick<ClientConnectionStreamStats, `packetLoss${string}` & keyof ClientConnectionStreamStats>
  fileTransfers?: Row[]
}) {
  const t = useT()
  const rows: Row[] = [
    [
      t('connInfo.server.packetsTransferred'),
      formatCount(counters.packetsReceived),
      formatCount(counters.packetsSent),
    ],
    [
      t('connInfo.server.bytesTransferred'),
      formatBytes(counters.bytesReceived),
      formatBytes(counters.bytesSent),
    ],
    [
      t('connInfo.server.bandwidthLastSecond'),
      formatRate(counters.bandwidthReceivedLastSecond),
      formatRate(counters.bandwidthSentLastSecond),
    ],
    [
      t('connInfo.server.bandwidthLastMinute'),
      formatRate(counters.bandwidthReceivedLastMinute),
      formatRate(counters.bandwidthSentLastMinute),
    ],
    ...fileTransfers,
  ]
  if (loss)
    rows.unshift([
      t('connInfo.client.packetLoss'),
      formatPercent(loss.packetLossIncomingPercent),
      formatPercent(loss.packetLossOutgoingPercent),
      formatPercent(loss.packetLossTotalPercent),
    ])

  return (
    <table className="traffic">
      <thead>
        <tr>
          <td />
          {loss && <th scope="col">{t('connInfo.client.total')}</th>}
          <th scope="col">{t('connInfo.server.incoming')}</th>
          <th scope="col">{t('connInfo.server.outgoing')}</th>
        </tr>
      </thead>
      <tbody>
        {rows.map(([label, incoming, outgoing, total]) => (
          <tr key={label}>
            <th scope="row">{label}</th>
            {loss && <td>{total}</td>}
            <td>{incoming}</td>
            <td>{outgoing}</td>
          </tr>
        ))}
      </tbody>
    </table>
  )
}

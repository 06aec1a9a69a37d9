import type { ClientConnectionInfo } from '@brondal/shared/connection-info/records.ts'
import { useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { TabbedPanel } from '../tabs/TabbedPanel.tsx'
import { Facts } from './Facts.tsx'
import { formatBytes, formatRate } from './format.ts'
import { TrafficTable } from './TrafficTable.tsx'

const TABS = [
  ['total', 'connInfo.client.tabTotal'],
  ['speech', 'connInfo.client.tabSpeech'],
  ['keepalive', 'connInfo.client.tabKeepaliveAlt'],
  ['control', 'connInfo.client.tabControlAlt'],
  ['quota', 'connInfo.client.tabQuota'],
] as const

/** Somebody's traffic by its kind, and what they may still transfer this month. */
export function TrafficTabs({ info }: { info: ClientConnectionInfo }) {
  const t = useT()
  const [shown, setShown] = useState<(typeof TABS)[number][0]>('total')

  return (
    <section>
      <TabbedPanel
        tabs={TABS.map(([id, label]) => ({ id, title: t(label) }))}
        shown={shown}
        onShow={setShown}
      >
        <div className="traffic-panel">
          {shown === 'quota' ? (
            <Quota info={info} />
          ) : (
            <TrafficTable
              counters={info[shown]}
              loss={info[shown]}
              fileTransfers={
                shown === 'total'
                  ? [
                      [
                        t('connInfo.server.filetransferBandwidth'),
                        formatRate(info.filetransferBandwidthReceived),
                        formatRate(info.filetransferBandwidthSent),
                      ],
                    ]
                  : []
              }
            />
          )}
        </div>
      </TabbedPanel>
    </section>
  )
}

function Quota({ info }: { info: ClientConnectionInfo }) {
  const t = useT()
  const { monthBytesDownloaded, downloadQuota, monthBytesUploaded, uploadQuota } = info
  const format = (quota: number | 'unlimited', used = 0) =>
    quota === 'unlimited' ? t('infoPanel.unlimited') : formatBytes(Math.max(0, quota - used))
  return (
    <>
      <Facts
        facts={[
          [t('connInfo.client.downloadThisMonth'), formatBytes(monthBytesDownloaded)],
          [t('connInfo.client.downloadQuotaAvailable'), format(downloadQuota)],
          [t('connInfo.client.downloadRemaining'), format(downloadQuota, monthBytesDownloaded)],
        ]}
      />
      <Facts
        facts={[
          [t('connInfo.client.uploadThisMonth'), formatBytes(monthBytesUploaded)],
          [t('connInfo.client.uploadQuotaAvailable'), format(uploadQuota)],
          [t('connInfo.client.uploadRemaining'), format(uploadQuota, monthBytesUploaded)],
        ]}
      />
    </>
  )
}

import type { ClientConnectionInfo } from '@brondal/shared/records/statistics.ts'
import { type KeyboardEvent, useId, useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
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
  const panelId = useId()
  const [shown, setShown] = useState<(typeof TABS)[number][0]>('total')

  function goOn({ key, currentTarget }: KeyboardEvent<HTMLElement>) {
    const step = { ArrowLeft: -1, ArrowRight: 1 }[key]
    const next = step && TABS.findIndex(([id]) => id === shown) + step
    if (!next && next !== 0) return
    currentTarget.querySelectorAll<HTMLElement>('[role="tab"]')[next]?.focus()
  }

  return (
    <section>
      <div className="tabs" role="tablist" onKeyDown={goOn}>
        {TABS.map(([id, label]) => (
          <button
            key={id}
            type="button"
            role="tab"
            aria-selected={id === shown}
            aria-controls={panelId}
            tabIndex={id === shown ? 0 : -1}
            onFocus={() => setShown(id)}
            onClick={() => setShown(id)}
          >
            {t(label)}
          </button>
        ))}
      </div>
      <div id={panelId} role="tabpanel" className="traffic-panel">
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

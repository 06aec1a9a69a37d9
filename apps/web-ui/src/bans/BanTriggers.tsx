/*
 * Shows the recorded triggers of one ban in a table that grows by pages of 100. The first page is
 * asked for once on mount; the button runs the same `loadMore`, which takes the length of the list
 * so far as its offset. One loading flag serves both: it picks the text for an empty list, and it
 * disables the button while a page is on its way.
 */
import type { BanTriggerEntry } from '@brondal/shared/bans/records.ts'
import { errorText } from '@brondal/shared/errors/error-text.ts'
import { useEffect, useEffectEvent, useMemo, useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { useShownTab } from '../store/client-store.ts'
import { type Column, Table } from '../table/Table.tsx'
import { formatTime, TIME_WIDTH } from '../table/time.ts'

const PAGE = 100

/** Who has tried to come in past a ban. */
export function BanTriggers({ banId }: { banId: number }) {
  const t = useT()
  const { ask } = useShownTab()
  const [triggers, setTriggers] = useState<BanTriggerEntry[]>([])
  const [isLoading, setLoading] = useState(true)
  const [hasMore, setHasMore] = useState(false)
  const [error, setError] = useState('')
  const columns = useColumns()

  async function loadMore() {
    setLoading(true)
    setError('')
    try {
      const page = await ask('connection.listBanTriggers', { banId, offset: triggers.length, limit: PAGE })
      setTriggers([...triggers, ...page])
      // A full page means that there may be more. With 250 records the pages bring 100, 100 and
      // 50, and the button goes after the third; with exactly 200 it takes an empty third page to
      // find the end. A failed request skips this line, so a button that was there stays for
      // another try.
      setHasMore(page.length === PAGE)
    } catch (failure) {
      setError(errorText(failure))
    }
    setLoading(false)
  }
  // `loadMore` is a new function on each render. As an effect event it can be called from the
  // effect without being a dependency, which would start the effect again after each render.
  const begin = useEffectEvent(loadMore)
  useEffect(() => {
    begin()
  }, [])

  const title = t('banList.triggerTitle', { count: triggers.length })
  return (
    <section className="table-details">
      <h2>{title}</h2>
      <ErrorMessage>{error}</ErrorMessage>
      {triggers.length > 0 && (
        <Table label={title} columns={columns} rows={triggers} keyOf={(_, index) => index} />
      )}
      {triggers.length === 0 && !error && (
        <p className="muted">{t(isLoading ? 'common.loading' : 'banList.noTriggers')}</p>
      )}
      {hasMore && (
        <button type="button" disabled={isLoading} onClick={loadMore}>
          {t(isLoading ? 'common.loading' : 'banList.loadMoreTriggers')}
        </button>
      )}
    </section>
  )
}

function useColumns(): Column<BanTriggerEntry>[] {
  const t = useT()
  // Keeps the same array between renders until `t` changes.
  return useMemo(
    () => [
      { id: 'nickname', title: t('banList.triggerNickname'), cell: ({ nickname }) => nickname || '—' },
      {
        id: 'uniqueId',
        title: t('banList.triggerUniqueId'),
        width: '2fr',
        cell: ({ uniqueId }) => uniqueId || '—',
      },
      {
        id: 'hardwareId',
        title: t('banList.triggerHardwareId'),
        cell: ({ hardwareId }) => hardwareId || '—',
      },
      { id: 'ip', title: t('banList.triggerIp'), width: '9em', cell: ({ ip }) => ip || '—' },
      {
        id: 'time',
        title: t('banList.columnCreated'),
        width: TIME_WIDTH,
        cell: ({ timestamp }) => formatTime(timestamp),
      },
    ],
    [t],
  )
}

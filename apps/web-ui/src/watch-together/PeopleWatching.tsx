import { timeAt } from '@brondal/shared/watch-together/in-step.ts'
import { findPerson, type PlayerStatus } from '@brondal/shared/watch-together/watchers.ts'
import { memo, useEffect, useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { useFilm } from './film.ts'
import { formatWatchTime } from './watch-time.ts'
import { useWatcherLists, watchersIn } from './watcher-lists.ts'
import './watch-row.css'

/** Everybody who watches the same video in step, its host first. */
export function PeopleWatching() {
  const t = useT()
  const film = useFilm((state) => state.film)
  const self = useFilm((state) => state.self)
  const list = useWatcherLists((lists) => watchersIn(lists, film?.tab.connectionId ?? null))
  const host = film && findPerson(list, film.host ?? self ?? { clientId: 0, clientUniqueId: '' })
  const people = host ? [host, ...host.followers] : []
  // Each tells of themselves every few seconds. Meanwhile their time counts on.
  const [now, setNow] = useState(() => performance.now())
  useEffect(() => {
    const timer = setInterval(() => setNow(performance.now()), 1000)
    return () => clearInterval(timer)
  }, [])
  return (
    <section>
      <h2>
        {t('watchTogether.inRoom')} <span className="muted">{people.length}</span>
      </h2>
      {people.length === 0 && <p className="muted">{t('watchTogether.roomEmpty')}</p>}
      <ul>
        {people.map(({ clientId, clientUniqueId, clientName, status, time, updatedAt }) => (
          <PersonRow
            key={`${clientId}:${clientUniqueId}`}
            name={clientName || '…'}
            status={status}
            time={formatWatchTime(timeAt({ status, time }, updatedAt, now))}
            isHost={clientId === host!.clientId}
            isOwn={clientId === self?.clientId}
          />
        ))}
      </ul>
    </section>
  )
}

/** Drawn anew only when something in it changes. */
const PersonRow = memo(function PersonRow({
  name,
  status,
  time,
  isHost,
  isOwn,
}: {
  name: string
  status: PlayerStatus
  time: string
  isHost: boolean
  isOwn: boolean
}) {
  const t = useT()
  return (
    <li className={isOwn ? 'watch-row own' : 'watch-row'}>
      <span className={`watch-dot ${status}`} />
      <p>
        <span>
          <bdi>{name}</bdi>
          {isOwn && ` (${t('watchTogether.you')})`}
        </span>
        <small className="muted">
          {t(`watchTogether.${status}`)} · {time}
        </small>
      </p>
      {isHost && <small className="host-badge">{t('watchTogether.host')}</small>}
    </li>
  )
})

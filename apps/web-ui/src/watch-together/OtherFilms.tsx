import { isSamePerson } from '@brondal/shared/watch-together/watchers.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore } from '../store/client-store.ts'
import { clientIdOf, findOwnClient } from '../store/walk-tree.ts'
import { FollowerNames } from './FollowerNames.tsx'
import { joinFilm, useFilm } from './film.ts'
import { joinable, useWatcherLists, watchersIn } from './watcher-lists.ts'
import './watch-row.css'

/** What others on the server watch: on the film's, or before there is one, on the server that is shown. */
export function OtherFilms({ onJoin }: { onJoin(): void }) {
  const t = useT()
  const film = useFilm((state) => state.film)
  const self = useFilm((state) => state.self)
  const shownId = useClientStore((state) => state.activeConnectionId)
  const ownId = useClientStore(({ tree }) => {
    const own = findOwnClient(tree)
    return own && clientIdOf(own)
  })
  const list = useWatcherLists((lists) => watchersIn(lists, film ? film.tab.connectionId : shownId))
  const others = joinable(list).filter(
    (host) =>
      host.clientId !== (film ? self?.clientId : ownId) && !(film?.host && isSamePerson(host, film.host)),
  )
  return (
    <section>
      <h2>
        {t('watchTogether.available')} <span className="muted">{others.length}</span>
      </h2>
      {others.length === 0 && <p className="muted">{t('watchTogether.empty')}</p>}
      <ul>
        {others.map((host) => (
          <li key={`${host.clientId}:${host.clientUniqueId}`} className="watch-row">
            <span className={`watch-dot ${host.status}`} />
            <p>
              <bdi>{host.clientName || '…'}</bdi>
              <small className="muted">
                <FollowerNames host={host} />
              </small>
            </p>
            <button
              type="button"
              onClick={() => {
                onJoin()
                joinFilm(film?.tab ?? useClientStore.getState().shownTab(), host)
              }}
            >
              {t('watchTogether.join')}
            </button>
          </li>
        ))}
      </ul>
    </section>
  )
}

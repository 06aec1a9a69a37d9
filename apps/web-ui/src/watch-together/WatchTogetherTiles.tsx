import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { useClientStore } from '../store/client-store.ts'
import { FollowerNames } from './FollowerNames.tsx'
import { joinFilm } from './film.ts'
import { openWatchTogether } from './open-window.ts'
import { joinable, useWatcherLists, watchersIn } from './watcher-lists.ts'
import './watch-row.css'
import './watch-together-tiles.css'

/** The videos that people on the shown server watch, for others to join. */
export function WatchTogetherTiles() {
  const t = useT()
  const shownId = useClientStore((state) => state.activeConnectionId)
  const hosts = joinable(useWatcherLists((lists) => watchersIn(lists, shownId)))
  if (hosts.length === 0) return null
  return (
    <section className="watch-together-tiles" aria-label={t('watchTogether.available')}>
      {hosts.map((host) => (
        <article key={`${host.clientId}:${host.clientUniqueId}`} className="watch-row">
          <SpriteIcon id="client-w2g" size={22} />
          <p>
            <b>{t('watchTogether.tileLabel', { name: host.clientName })}</b>
            <small className="muted">
              {host.followers.length} {t('watchTogether.followers')} · <FollowerNames host={host} />
            </small>
          </p>
          <button
            type="button"
            onClick={() => {
              joinFilm(useClientStore.getState().shownTab(), host)
              openWatchTogether()
            }}
          >
            {t('watchTogether.join')}
          </button>
        </article>
      ))}
    </section>
  )
}

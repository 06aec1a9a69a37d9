import { useEffect, useRef, useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { useSetting } from '../settings/settings.ts'
import { type Film, filmKey, followedHost, setGuestControl, stopFilm, useFilm } from './film.ts'
import { runPlayer } from './film-player.ts'
import { keepKeyboard } from './keep-keyboard.ts'
import { PLAYER_FRAME } from './player-frame.ts'
import { useWatcherLists } from './watcher-lists.ts'

/** The video, and below it what people may do with it. */
export function FilmView({ film }: { film: Film }) {
  const t = useT()
  const failure = useFilm((state) => state.failure)
  const [attempt, setAttempt] = useState(0)

  function tryAgain() {
    useFilm.setState({ failure: null })
    setAttempt(attempt + 1)
  }
  return (
    <section className="film" aria-label={t(film.host ? 'watchTogether.title' : 'watchTogether.yourVideo')}>
      <div className="film-picture">
        <PlayerFrame key={`${filmKey(film)} ${attempt}`} videoId={film.videoId} />
        {failure && (
          <div className="notice" role="alert">
            {t(`watchTogether.${failure}`)}
            <button type="button" onClick={tryAgain}>
              {t('common.retry')}
            </button>
          </div>
        )}
      </div>
      <div className="film-bar">
        {film.host ? <FollowerTexts /> : <HostTexts />}
        <button type="button" onClick={stopFilm}>
          {t('watchTogether.stop')}
        </button>
      </div>
    </section>
  )
}

function PlayerFrame({ videoId }: { videoId: string }) {
  const t = useT()
  const frame = useRef<HTMLIFrameElement>(null)
  useEffect(() => {
    // People may have chosen it from far down in the results.
    frame.current!.scrollIntoView({ block: 'nearest' })
    return runPlayer(frame.current!, videoId)
  }, [videoId])
  useEffect(() => keepKeyboard(frame.current!), [])
  return <iframe ref={frame} {...PLAYER_FRAME} title={t('watchTogether.title')} />
}

function HostTexts() {
  const t = useT()
  const isAllowed = useSetting('brondal.settings.watchTogether.guestControl')
  return (
    <>
      <p className="film-texts">
        <b>{t('watchTogether.yourVideo')}</b>
        <small className="muted">{t('watchTogether.guestControlHint')}</small>
      </p>
      <label>
        <input
          type="checkbox"
          checked={isAllowed}
          onChange={({ target }) => setGuestControl(target.checked)}
        />
        {t('watchTogether.guestControl')}
      </label>
    </>
  )
}

function FollowerTexts() {
  const t = useT()
  const name = useWatcherLists(() => followedHost()?.clientName ?? '')
  const mayControl = useWatcherLists(() => followedHost()?.guestControl ?? false)
  return (
    <p className="film-texts">
      <b>{t('watchTogether.following', { name })}</b>
      <small className="muted">
        {t(mayControl ? 'watchTogether.guestCanControl' : 'watchTogether.guestNoControl')}
      </small>
    </p>
  )
}

import { WATCH_TOGETHER_POPOUT_FRAME } from '@brondal/shared/video/popout-frames.ts'
import { createPortal } from 'react-dom'
import { useT } from '../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../page/ErrorMessage.tsx'
import { usePortalWindow } from '../video/popout/use-portal-window.ts'
import { FilmView } from './FilmView.tsx'
import { closeWatchTogether, startFilm, useFilm } from './film.ts'
import { OtherFilms } from './OtherFilms.tsx'
import { PeopleWatching } from './PeopleWatching.tsx'
import { SearchForm } from './SearchForm.tsx'
import { SearchResults } from './SearchResults.tsx'
import { useVideoSearch } from './use-video-search.ts'
import './watch-together.css'

/** Find a video for everybody on the server, or join somebody else's. */
export function WatchTogetherDialog() {
  const t = useT()
  const root = usePortalWindow(
    WATCH_TOGETHER_POPOUT_FRAME,
    true,
    closeWatchTogether,
    t('watchTogether.title'),
  )
  return root && createPortal(<Cinema />, root)
}

function Cinema() {
  const t = useT()
  const film = useFilm((state) => state.film)
  const sendError = useFilm((state) => state.error)
  const leftBy = useFilm((state) => state.leftBy)
  const { results, isSearching, error, search, forgetError } = useVideoSearch()

  function start(videoId: string) {
    forgetError()
    startFilm(videoId)
  }
  return (
    <main className="watch-together">
      <div className="watch-together-main">
        <SearchForm isSearching={isSearching} onStart={start} onSearch={search} />
        <ErrorMessage>{error || sendError}</ErrorMessage>
        {film && <FilmView film={film} />}
        {!film && (leftBy || !results) && (
          <div className="notice" role="status">
            <h1>{leftBy ? t('watchTogether.hostLeft', { name: leftBy }) : t('watchTogether.emptyTitle')}</h1>
            {t('watchTogether.emptyHint')}
          </div>
        )}
        {results && <SearchResults results={results} shownId={film?.videoId} onChoose={start} />}
      </div>
      <aside>
        <PeopleWatching />
        <OtherFilms onJoin={forgetError} />
      </aside>
    </main>
  )
}

import type { YouTubeSearchResult } from '@brondal/shared/watch-together/records.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { Picture } from '../pictures/Picture.tsx'

export function SearchResults({
  results,
  shownId,
  onChoose,
}: {
  results: readonly YouTubeSearchResult[]
  shownId: string | undefined
  onChoose(videoId: string): void
}) {
  const t = useT()
  return (
    <section className="watch-together-results" aria-label={t('watchTogether.results')}>
      <h2>{t('watchTogether.results')}</h2>
      {results.length === 0 && <p className="muted">{t('watchTogether.noResults')}</p>}
      {results.map(({ videoId, title, duration, channel, views, published, thumbnail }) => (
        <button
          key={videoId}
          type="button"
          className="quiet"
          aria-current={videoId === shownId || undefined}
          onClick={() => onChoose(videoId)}
        >
          <span className="thumbnail">
            <Picture address={thumbnail} longest={128} isAsked />
            {duration && <small>{duration}</small>}
          </span>
          <span className="texts">
            <b dir="auto">{title}</b>
            <small className="muted">{[channel, views, published].filter(Boolean).join(' · ')}</small>
          </span>
        </button>
      ))}
    </section>
  )
}

/*
 * Draws the first piece of news that useStatusNews still offers, or nothing when there is none.
 * News with an action become a button that goes through open to the bridge, the rest plain text,
 * and the cross dismisses by id, after which the hook hands over the next.
 */
import type { StatusNewsItem } from '@brondal/shared/news/records.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { useStatusNews } from './news.ts'
import { StatusNewsMarquee } from './StatusNewsMarquee.tsx'

/** One piece of news at a time. People put it away when they have read it. */
export function StatusNewsTicker() {
  const t = useT()
  const { item, dismiss } = useStatusNews()
  if (!item) return null
  const { id, text, action = 'none' } = item
  return (
    <div className="status-news">
      <span>{t('statusNews.label')}</span>
      {action === 'none' ? (
        <span className="status-news-text" title={text}>
          <StatusNewsMarquee key={text} text={text} />
        </span>
      ) : (
        <button type="button" className="status-news-text" title={text} onClick={() => open(item)}>
          <StatusNewsMarquee key={text} text={text} />
        </button>
      )}
      <button
        type="button"
        className="quiet"
        title={t('statusNews.dismissTitle')}
        aria-label={t('statusNews.dismissAria')}
        onClick={() => dismiss(id)}
      >
        ×
      </button>
    </div>
  )
}

function open({ action, url = '' }: StatusNewsItem) {
  // Holds the trimmed address itself, not true: blanks alone give an empty string, and then
  // nothing opens.
  const isLink = action === 'open-external' && url.trim()
  if (action === 'open-updater') brondalInvoke('app.openUpdaterWindow').catch(() => {})
  if (isLink) brondalInvoke('app.openExternal', isLink).catch(() => {})
}

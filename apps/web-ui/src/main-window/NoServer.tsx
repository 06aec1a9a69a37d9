import { brondalInvoke } from '../bridge/brondal.ts'
import { ConnectionProgress } from '../connect/ConnectionProgress.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { connectionText } from '../status-bar/status-text.ts'
import { useClientStore } from '../store/client-store.ts'

/** In the place of the channel tree while there is none: how the connection stands, and the way to a server. */
export function NoServer() {
  const t = useT()
  const connectionState = useClientStore((state) => state.connectionState)
  const status = useClientStore((state) => connectionText(state, t))
  const bookmarks = useClientStore((state) => state.bookmarks)
  const { connectBookmark } = useClientStore.getState()

  if (connectionState === 'connecting' || connectionState === 'reconnecting') return <ConnectionProgress />
  return (
    <div className="notice panel server-state">
      <h1>{status}</h1>
      <button
        type="button"
        className="primary"
        onClick={() => brondalInvoke('app.openConnectWindow').catch(() => {})}
      >
        {t('menu.connections.connect')}
      </button>
      {bookmarks.length > 0 && (
        <section className="server-choice" aria-label={t('menu.bookmarks')}>
          <h2>{t('menu.bookmarks')}</h2>
          {bookmarks.map((bookmark) => (
            <button
              key={bookmark.id}
              type="button"
              className="quiet"
              title={bookmark.address}
              onClick={() => connectBookmark(bookmark).catch(() => {})}
            >
              <SpriteIcon id="client-bookmark" />
              {bookmark.label}
            </button>
          ))}
        </section>
      )}
    </div>
  )
}

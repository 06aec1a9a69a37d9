import { brondalInvoke } from '../bridge/brondal.ts'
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
  const { connectBookmark, disconnect } = useClientStore.getState()

  if (connectionState === 'connecting' || connectionState === 'reconnecting') {
    return (
      <div className="notice panel no-server">
        <h1>{status}</h1>
        <button type="button" onClick={() => disconnect().catch(() => {})}>
          {t('common.cancel')}
        </button>
      </div>
    )
  }
  return (
    <div className="notice panel no-server">
      <h1>{status}</h1>
      <button
        type="button"
        className="primary"
        onClick={() => brondalInvoke('app.openConnectWindow').catch(() => {})}
      >
        {t('menu.connections.connect')}
      </button>
      {bookmarks.length > 0 && (
        <section aria-label={t('menu.bookmarks')}>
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

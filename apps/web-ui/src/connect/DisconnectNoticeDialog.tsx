import { useEffect, useState } from 'react'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore } from '../store/client-store.ts'
import type { ClientState } from '../store/state.ts'

const RECONNECTING_SHOWN_MS = 6000

/** Why a server is gone, of whichever tab. A connection that comes back by itself is only mentioned for a moment. */
export function DisconnectNoticeDialog() {
  const t = useT()
  const notice = useClientStore((state) => state.disconnectNotice)
  const close = useClientStore((state) => state.clearDisconnectNotice)
  const [closingTab, setClosingTab] = useState<string>()

  useEffect(() => {
    if (!notice?.reconnecting) return
    const timer = setTimeout(close, RECONNECTING_SHOWN_MS)
    const isConnected = ({ connections }: ClientState) =>
      connections.some(({ id, state }) => id === notice.connectionId && state === 'connected')
    const stopWatching = useClientStore.subscribe((state, before) => {
      if (isConnected(state) && !isConnected(before)) close()
    })
    return () => {
      clearTimeout(timer)
      stopWatching()
    }
  }, [notice, close])

  async function cancelReconnect(tab: string | undefined) {
    setClosingTab(tab)
    await useClientStore
      .getState()
      .disconnect(tab)
      .catch(() => {})
    // The tab may have had one more word. What another one tells stays.
    if (useClientStore.getState().disconnectNotice?.connectionId === tab) close()
    setClosingTab(undefined)
  }

  if (!notice) return null
  const { title, serverName, message, reconnecting, connectionId } = notice
  const isClosing = closingTab !== undefined && closingTab === connectionId
  return (
    <ModalDialog
      title={title}
      busy={isClosing}
      onConfirm={close}
      onCancel={close}
      buttons={
        <>
          {reconnecting && (
            <button type="button" disabled={isClosing} onClick={() => cancelReconnect(connectionId)}>
              {t(isClosing ? 'disconnect.disconnecting' : 'disconnect.cancelReconnect')}
            </button>
          )}
          <button type="submit" className="primary" disabled={isClosing}>
            {t('common.ok')}
          </button>
        </>
      }
    >
      {serverName && <strong className="selectable">{serverName}</strong>}
      <p className="disconnect-message selectable">{message}</p>
      {reconnecting && <p className="muted">{t('disconnect.reconnectHint')}</p>}
    </ModalDialog>
  )
}

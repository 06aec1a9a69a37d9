import type { DisconnectNotice } from '@brondal/shared/connect/records.ts'
import { useEffect, useState } from 'react'
import { Notice } from '../dialogs/Notice.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import type { ClientStore } from '../store/all-subjects.ts'
import { useClientStore } from '../store/client-store.ts'
import type { DialogProps } from '../store/subject.ts'

const RECONNECTING_SHOWN_MS = 6000

type Target = DisconnectNotice & { connectionId?: string }

/** Why a server is gone, of whichever tab. A connection that comes back by itself is only mentioned for a moment. */
export function DisconnectNoticeDialog({ target: notice, onClose }: DialogProps<Target>) {
  const t = useT()
  const { title, serverName, message, reconnecting, connectionId } = notice
  const [isClosing, setClosing] = useState(false)

  // Whoever is busy with a dialog in front of it learns it in passing.
  useEffect(() => {
    const isCovered = document.querySelector('dialog[open]') !== null
    if (isCovered) useClientStore.getState().showToast(`${title}: ${message}`)
  }, [title, message])

  useEffect(() => {
    if (!reconnecting) return
    const timer = setTimeout(onClose, RECONNECTING_SHOWN_MS)
    return () => clearTimeout(timer)
  }, [reconnecting, onClose])

  // Whether it came back by itself or people connected again, in whatever window: the notice is out of date.
  useEffect(() => {
    // A connect that failed belongs to no tab: whichever server people reach next is the one that they want.
    const connected = ({ connections }: ClientStore) =>
      connections.flatMap(({ id, state }) => (state === 'connected' && id === (connectionId ?? id) ? id : []))
    return useClientStore.subscribe((state, before) => {
      if (state.connections === before.connections) return
      const known = connected(before)
      if (connected(state).some((id) => !known.includes(id))) onClose()
    })
  }, [connectionId, onClose])

  async function cancelReconnect() {
    setClosing(true)
    await useClientStore
      .getState()
      .disconnect(connectionId)
      .catch(() => {})
    onClose()
  }

  return (
    <Notice
      title={title}
      buttons={
        reconnecting && (
          <button type="button" disabled={isClosing} onClick={cancelReconnect}>
            {t(isClosing ? 'disconnect.disconnecting' : 'disconnect.cancelReconnect')}
          </button>
        )
      }
      onClose={onClose}
    >
      {serverName && <strong className="selectable">{serverName}</strong>}
      <p className="disconnect-message selectable">{message}</p>
      {reconnecting && <p className="muted">{t('disconnect.reconnectHint')}</p>}
    </Notice>
  )
}

/*
 * Draws the bar below the main window: the news where the bridge serves them, and a button with
 * the state of the active connection that opens a menu of what to show. The store supplies the
 * connection, tree and server, the hooks in own-connection.ts fetch ping and unique id only while
 * they are wanted, and statusBarText joins it all into one line. The menu writes the chosen switch
 * to the stored preferences, and the preference hook brings the change back into the bar.
 */
import type { StatusBarDisplayPreferences } from '@brondal/shared/preferences/records.ts'
import type { MouseEvent } from 'react'
import { isServed } from '../bridge/brondal.ts'
import { selfNickname } from '../chat/self-nickname.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { entry, showMenu } from '../menus/entries.ts'
import { menuPoint } from '../menus/menu-point.ts'
import { useClientStore } from '../store/client-store.ts'
import { clientIdOf, findOwnClient } from '../store/walk-tree.ts'
import { useOwnPing, useOwnUniqueId } from './own-connection.ts'
import { StatusNewsTicker } from './StatusNewsTicker.tsx'
import './status-bar.css'
import {
  loadStatusBarDisplayPreferences,
  patchStatusBarDisplayPreferences,
  useStatusBarDisplayPreferences,
} from './status-bar-preferences.ts'
import { pingIcon, statusBarText } from './status-text.ts'

/** News on the left, the connection of the shown server on the right. */
export function StatusBar() {
  const t = useT()
  const [shown] = useStatusBarDisplayPreferences()
  const connectionState = useClientStore((state) => state.connectionState)
  // Comes out as a boolean, so this selector makes the bar draw again only when it flips and not
  // with each change to the list of connections.
  const isSilent = useClientStore(
    ({ connections, activeConnectionId, connectionState }) =>
      connectionState === 'connected' && !!connections.find(({ id }) => id === activeConnectionId)?.isSilent,
  )
  const statusText = useClientStore((state) => state.statusText)
  const serverAddress = useClientStore(({ serverInfo }) => serverInfo?.serverNickname || serverInfo?.address)
  const nickname = useClientStore(({ tree, statusText }) => selfNickname(findOwnClient(tree), statusText))
  const clientId = useClientStore(({ tree }) => {
    const own = findOwnClient(tree)
    return own && clientIdOf(own)
  })

  const isConnected = connectionState === 'connected'
  const canMeasure = isServed('connection.getClientConnectionInfo')
  // The quality icon is picked from the ping too, so either switch is enough to keep asking.
  const isMeasuring = isConnected && canMeasure && (shown.ping || shown.connectionQuality)
  const pingMs = useOwnPing(isMeasuring ? clientId : null)
  const uniqueId = useOwnUniqueId(isConnected && shown.identity)

  return (
    <footer className="status-bar">
      {isServed('app.getStatusNews') && <StatusNewsTicker />}
      <button
        type="button"
        className="connection-status quiet"
        aria-haspopup="menu"
        // By the mouse it takes no keyboard from the chat.
        onMouseDown={(event) => event.preventDefault()}
        onClick={openContextMenu}
        onContextMenu={openContextMenu}
      >
        {isConnected && !isSilent && <SpriteIcon id="client-server_green" size={14} />}
        <span key={String(isSilent)} {...(isSilent && { className: 'warn', role: 'alert' })}>
          {statusBarText(
            {
              connectionState,
              isSilent,
              statusText,
              shown,
              nickname,
              uniqueId,
              pingMs,
              serverAddress: serverAddress ?? '',
            },
            t,
          )}
        </span>
        {isMeasuring && !isSilent && shown.connectionQuality && (
          <SpriteIcon id={pingIcon(pingMs)} size={14} title={t('statusBar.connectionQuality')} />
        )}
      </button>
    </footer>
  )
}

/**
 * The first of each pair is the preference field and also the id of its menu entry, which is what
 * makes the cast of the menu's answer below hold. The order here is the order in the menu.
 */
const SWITCHES = [
  ['nickname', 'context.status.showNickname'],
  ['identity', 'context.status.showIdentity'],
  ['ping', 'context.status.showPing'],
  ['connectionQuality', 'context.status.showConnectionQuality'],
  ['serverAddress', 'context.status.showServerAddress'],
] as const

/** Chooses what stands here. */
async function openContextMenu(event: MouseEvent) {
  event.preventDefault()
  const point = menuPoint(event)
  // Read at the click, since this function stands outside the component and can't use the hook.
  const shown = loadStatusBarDisplayPreferences()
  const canMeasure = isServed('connection.getClientConnectionInfo')
  const offered = SWITCHES.filter(([field]) => canMeasure || !['ping', 'connectionQuality'].includes(field))
  const items = offered.map(([field, label]) =>
    entry(field, label, undefined, { type: 'checkbox', checked: shown[field] }),
  )
  const chosen = (await showMenu(items, ...point)) as keyof StatusBarDisplayPreferences
  // Closing the menu without a choice changes nothing. Otherwise one field is turned round: with
  // ping on, choosing it hands over { ping: false } alone.
  if (chosen) patchStatusBarDisplayPreferences({ [chosen]: !shown[chosen] })
}

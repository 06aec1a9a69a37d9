import { PRODUCT } from '@brondal/shared/product.ts'
import { app } from '@brondal/shell/app.ts'
import type { Tray, TrayLook } from '@brondal/shell/tray/tray.ts'
import { subscribeAppLocale } from '../i18n/app-locale.ts'
import type { AppServices } from '../services/app-services.ts'
import type { AppWindows } from '../windows/app-windows.ts'
import { DIALOGS } from '../windows/dialog-table.ts'
import { openDialog } from '../windows/dialogs.ts'
import { findTrayTab, resolveIconMode, type TrayActions, trayEntries, trayTooltip } from './look.ts'
import { keepMainWindowReachable } from './reachable.ts'
import { normalizeTalkGlowColor } from './talk-color.ts'

type Needs = { services: AppServices; windows: AppWindows }

let talkColor = normalizeTalkGlowColor()
let refresh = () => {}

/** For what the services do not tell. */
export const refreshTray = () => refresh()

export function setTalkGlowColor(text?: string): string {
  const before = talkColor
  talkColor = normalizeTalkGlowColor(text)
  if (talkColor !== before) refresh()
  return talkColor
}

/** Shows whether people are heard, also while the main window is away. It comes after that window's first page. */
export function startTray(needs: Needs): void {
  const reachable = keepMainWindowReachable(needs.windows)
  needs.windows.main()?.once('ready-to-show', async () => {
    try {
      await openTray(needs, reachable.setIconSeen)
      console.info('[tray] notification-area icon active')
    } catch (error) {
      console.warn(`[tray] failed to create tray icon: ${(error as Error).message}`)
    }
  })
}

async function openTray({ services, windows }: Needs, seen: (isSeen: boolean) => void): Promise<void> {
  // Nothing of it is worth a later window.
  const [shell, { trayImages }] = await Promise.all([
    import('@brondal/shell/tray/tray.ts'),
    import('./images.ts'),
  ])
  const { connection } = services
  const actions = trayActions({ services, windows })

  function look(): TrayLook {
    const { inputMuted: muted, outputMuted: deafened } = connection.getActiveAudioState()
    const own = { muted, deafened, talking: connection.isOwnTalking() }
    const tab = findTrayTab(connection.listConnections())
    const mode = resolveIconMode(own)
    return {
      tooltip: trayTooltip(tab, mode),
      images: trayImages(mode, talkColor),
      entries: trayEntries(tab, own, windows.main()?.isVisible() ?? false, actions),
    }
  }

  const tray: Tray = await shell.openTray(PRODUCT.name, look(), { clicked: actions.showMain, seen })
  refresh = () => tray.show(look())
  refresh()
  for (const changed of [
    connection.onAudioStateChanged,
    connection.onActiveConnectionChanged,
    connection.onConnectionRemoved,
    connection.onSessionConnected,
    connection.onOwnTalkingChanged,
  ]) {
    changed(refresh)
  }
  subscribeAppLocale(refresh)
  windows.main()?.on('show', refresh).on('hide', refresh)
  app.on('before-quit', tray.close)
}

function trayActions({ services: { connection, voice }, windows }: Needs): TrayActions {
  return {
    showMain: windows.showMain,
    hideMain: windows.hideMain,
    openConnect() {
      windows.showMain()
      openDialog(DIALOGS['app.openConnectWindow'], undefined, windows)
    },
    disconnect: () => void connection.disconnect().catch((error) => console.warn('[tray]', error)),
    setMuted: voice.setMuted,
    setDeafened: voice.setDeafened,
    quit: windows.quit,
  }
}

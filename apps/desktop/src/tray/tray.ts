import { PRODUCT } from '@brondal/shared/product.ts'
import type { Tray, TrayLook } from '@brondal/shell/tray/contract.ts'
import { CONNECT_WINDOW } from '../connections/connect-window.ts'
import { subscribeAppLocale } from '../i18n/app-locale.ts'
import type { AppServices } from '../session/subject.ts'
import { voiceOf } from '../voice/app-voice.ts'
import { openDialog } from '../windows/dialogs.ts'
import { findTrayTab, resolveIconMode, type TrayActions, trayEntries, trayTooltip } from './look.ts'
import { keepMainWindowReachable } from './reachable.ts'
import { normalizeTalkGlowColor } from './talk-color.ts'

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

/** Shows whether people are heard, also while the main window is away. */
export async function startTray(application: AppServices, signal: AbortSignal): Promise<void> {
  const reachable = keepMainWindowReachable(application.windows)
  try {
    await openTray(application, signal, reachable.setIconSeen)
    console.info('[tray] notification-area icon active')
  } catch (error) {
    console.warn(`[tray] failed to create tray icon: ${(error as Error).message}`)
  }
}

async function openTray(
  application: AppServices,
  signal: AbortSignal,
  seen: (isSeen: boolean) => void,
): Promise<void> {
  // Nothing of it is worth a later window.
  const [shell, { trayImages }] = await Promise.all([
    import('@brondal/shell/tray/tray.ts'),
    import('./images.ts'),
  ])
  const { connection, windows } = application
  const actions = trayActions(application)

  function look(): TrayLook {
    const { inputMuted, outputMuted: deafened } = connection.getActiveAudioState()
    const muted = inputMuted && !connection.isMicActiveElsewhere()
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
  windows.followMain((window) => window.on('show', refresh).on('hide', refresh))
  signal.addEventListener('abort', tray.close)
}

function trayActions(application: AppServices): TrayActions {
  const { connection, windows } = application
  const { setMuted, setDeafened } = voiceOf(application)
  return {
    showMain: windows.showMain,
    hideMain: windows.hideMain,
    openConnect() {
      windows.showMain()
      openDialog(CONNECT_WINDOW, undefined, windows)
    },
    disconnect: () => void connection.disconnect().catch((error) => console.warn('[tray]', error)),
    setMuted,
    setDeafened,
    quit: () => void application.quit(),
  }
}

/*
 * Works out what the tray shows from the connections and the voice state, without keeping anything
 * itself. One tab is picked for both the tooltip and the menu, and the voice flags become a single
 * mode for the tooltip. The entries hold the flags as they were when built, so they have to be
 * built anew after each change.
 */
import type { ConnectionList, ConnectionTabInfo } from '@brondal/shared/connect/records.ts'
import { withoutDirections } from '@brondal/shared/i18n/directions.ts'
import type { TrayEntry } from '@brondal/shell/tray/contract.ts'
import { t } from '../i18n/app-locale.ts'

export type IconMode = 'idle' | 'talking' | 'muted' | 'deafened'

type TrayVoice = { muted: boolean; deafened: boolean; talking: boolean }
type TrayTab = Pick<ConnectionTabInfo, 'label' | 'state' | 'away'>

/** What people can do from the icon. */
export type TrayActions = {
  /**
   * Several of these are handed to the entries as bare functions, so they must work without
   * "this".
   */
  showMain(): void
  hideMain(): void
  openConnect(): void
  disconnect(): void
  /**
   * Takes the state that is wanted, not a request to switch over.
   */
  setMuted(muted: boolean): void
  setDeafened(deafened: boolean): void
  quit(): void
}

/**
 * A connection still being made or remade counts as in use, so it can be picked for the tray and
 * be disconnected.
 */
const LIVE = ['connected', 'connecting', 'reconnecting']

/** The tab that people look at, else one that is in use. */
export function findTrayTab({ activeConnectionId, connections }: ConnectionList): TrayTab | undefined {
  // The shown tab wins even when it is closed. Only when no tab has that id does the first live
  // one count.
  return (
    connections.find(({ id }) => id === activeConnectionId) ??
    connections.find(({ state }) => LIVE.includes(state))
  )
}

export function resolveIconMode({ muted, deafened, talking }: TrayVoice): IconMode {
  // The order decides: deafened hides muted, and muted hides talking. Someone muted in the middle
  // of a word is shown as muted.
  if (deafened) return 'deafened'
  if (muted) return 'muted'
  return talking ? 'talking' : 'idle'
}

const VOICE_TEXTS = {
  deafened: 'tray.tooltip.speakerMuted',
  muted: 'tray.tooltip.micMuted',
  talking: 'tray.tooltip.talking',
} as const

export function trayTooltip(tab: TrayTab | undefined, mode: IconMode): string {
  const lines = [t('tray.tooltip.app'), connectionText(tab)]
  // Idle has no text of its own, so the tooltip then ends after the connection.
  if (mode !== 'idle') lines.push(t(VOICE_TEXTS[mode]))
  return withoutDirections(lines.join('\n'))
}

function connectionText(tab: TrayTab | undefined): string {
  if (tab?.state === 'connecting') return t('status.connecting')
  if (tab?.state === 'reconnecting') return t('status.reconnecting')
  // Every state not handled above, such as an error, and a missing tab as well, reads as
  // disconnected.
  if (tab?.state !== 'connected') return t('tray.tooltip.disconnected')
  return tab.label ? t('tray.tooltip.connectedNamed', { server: tab.label }) : t('tray.tooltip.connected')
}

export function trayEntries(
  tab: TrayTab | undefined,
  { muted, deafened }: TrayVoice,
  isMainVisible: boolean,
  actions: TrayActions,
): TrayEntry[] {
  const isConnected = !!tab && LIVE.includes(tab.state)
  const entry = (label: string, choose: () => void, isEnabled = true) => ({ label, choose, isEnabled })
  /** Whoever is away stays silent until they are back. */
  const mayChange = (isSilent: boolean) => isConnected && !(tab.away && isSilent)
  // Label, action and permission of a voice entry rest on the same flag. With muted true, the
  // entry offers to unmute, calls setMuted(false), and is disabled while the tab is away.
  return [
    entry(t('tray.show'), actions.showMain),
    entry(t('tray.hideMain'), actions.hideMain, isMainVisible),
    'separator',
    entry(t('tray.connect'), actions.openConnect),
    entry(t('tray.disconnect'), actions.disconnect, isConnected),
    'separator',
    entry(t(muted ? 'tray.micUnmute' : 'tray.micMute'), () => actions.setMuted(!muted), mayChange(muted)),
    entry(
      t(deafened ? 'tray.speakerUnmute' : 'tray.speakerMute'),
      () => actions.setDeafened(!deafened),
      mayChange(deafened),
    ),
    'separator',
    entry(t('tray.quit'), actions.quit),
  ]
}

import { MOST_POKES } from '@brondal/shared/chat/limits.ts'
import type { PokeReceived } from '@brondal/shared/pokes/records.ts'
import { t } from '../../i18n/app-locale.ts'
import type { AppServices } from '../../services/app-services.ts'
import { sendToWindow } from '../../windows/broadcast.ts'
import type { Dialog } from '../../windows/dialog.ts'
import { openDialog, openWindowOf } from '../../windows/dialogs.ts'

const WINDOW: Dialog<void> = {
  size: [420, 148],
  minimum: [320, 120],
  background: '#1a1a1a',
  title: () => t('poke.receivedTitle'),
  view: 'poke-received',
  comesUnasked: true,
}

/** Those that nobody has read yet, of all servers, newest first. */
let pokes: readonly PokeReceived[] = []

export const receivedPokes = () => [...pokes]

export function showPoke(poke: PokeReceived, application: AppServices): void {
  pokes = [poke, ...pokes].slice(0, MOST_POKES)
  const window = openWindowOf(WINDOW)
  if (!window) openWindow(application)
  // It comes back as a new one. Restored, it would take the keyboard.
  else if (window.isMinimized()) window.destroy()
  else {
    sendToWindow(window, 'app.receivedPokesChanged', receivedPokes())
    window.flashFrame(true)
  }
}

/** People have read this one and all before it. */
export function dismissPokes(newestRead: string): void {
  const read = pokes.findIndex(({ id }) => id === newestRead)
  if (read >= 0) pokes = pokes.slice(0, read)
  const window = openWindowOf(WINDOW)
  if (pokes.length === 0) window?.close()
  else sendToWindow(window ?? null, 'app.receivedPokesChanged', receivedPokes())
}

async function openWindow(application: AppServices): Promise<void> {
  const window = await openDialog(WINDOW, undefined, application.windows)
  window.once('close', () => {
    pokes = []
  })
  window.once('closed', () => {
    // Another poke came while the window was on its way out.
    if (pokes.length > 0 && !application.ending.aborted) openWindow(application)
  })
}

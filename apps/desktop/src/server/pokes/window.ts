import { asPartOfLine } from '@brondal/shared/chat/client-link.ts'
import type { PokeReceived } from '@brondal/shared/pokes/records.ts'
import { withPoke } from '@brondal/shared/pokes/waiting.ts'
import { app } from '@brondal/shell/app.ts'
import { isOnlyWayland } from '@brondal/shell/system/display.ts'
import { canShowNotifications, showNotification } from '@brondal/shell/system/notifications.ts'
import type { Program } from '../../application/subject.ts'
import { t } from '../../i18n/app-locale.ts'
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

/** Answers how people are told of it. */
export async function showPoke(poke: PokeReceived, application: Program): Promise<'window' | 'notification'> {
  // Its window would take the keyboard there, in the middle of a word.
  const isNotification = isOnlyWayland()
  if (isNotification && !(await canShowNotifications())) throw new Error('There are no notifications.')
  pokes = withPoke(pokes, poke)
  const window = openWindowOf(WINDOW)
  sendToWindow(window ?? null, 'app.receivedPokesChanged', receivedPokes())
  if (isNotification) notify(poke, application)
  else if (!window || window.isMinimized()) comeForward(application)
  else window.flashFrame(true)
  return isNotification ? 'notification' : 'window'
}

/** People have read this one and all before it. */
export function dismissPokes(newestRead: string): void {
  const read = pokes.findIndex(({ id }) => id === newestRead)
  if (read >= 0) pokes = pokes.slice(0, read)
  const window = openWindowOf(WINDOW)
  if (pokes.length === 0) window?.close()
  else sendToWindow(window ?? null, 'app.receivedPokesChanged', receivedPokes())
}

async function notify(
  { invokerId, invokerUid, invokerName, message }: PokeReceived,
  application: Program,
): Promise<void> {
  const name = `poke ${invokerUid ?? invokerId}`
  const title = t('notifications.poke', { nickname: invokerName })
  const end = await showNotification({ title, text: asPartOfLine(message), name }, app.getName())
  if (end === 'clicked' && pokes.length > 0) comeForward(application)
}

function comeForward(application: Program): void {
  const window = openWindowOf(WINDOW)
  // It comes back as a new one. Restored, it would take the keyboard.
  if (window) window.destroy()
  else openWindow(application)
}

async function openWindow(application: Program): Promise<void> {
  const window = await openDialog(WINDOW, undefined, application.windows)
  window.once('close', () => {
    pokes = []
  })
  window.once('closed', () => {
    // Another poke came while the window was on its way out.
    if (pokes.length > 0 && !application.ending.aborted) openWindow(application)
  })
}

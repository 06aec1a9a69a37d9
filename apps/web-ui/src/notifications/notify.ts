import { asPartOfLine } from '@brondal/shared/chat/client-link.ts'
import icon from '../../../../resources/brand/logo-128.png'
import { brondalInvoke } from '../bridge/brondal.ts'
import { isMainWindow } from '../page/window-route.ts'
import { shouldFlashOnEvent, shouldNotifyOs } from './event-kinds.ts'
import type { EventKind } from './event-settings.ts'

const MOST_CHARACTERS = 300
const FOCUS_RETURNS_WITHIN_MS = 500

type ToldEvent = {
  /** Leads from the notification to what it tells of. */
  open?(): void
  /** A later notification with the same name takes its place. */
  name?: string
  /** People are told even while they use the window: it happened where they do not look. */
  isOutOfSight?: boolean
}

/** Tells people of an event outside of the window, in the ways that they chose for its kind. */
export async function showOsNotification(
  title: string,
  text: string,
  kind: EventKind,
  { open, name, isOutOfSight }: ToldEvent = {},
): Promise<void> {
  // Every window hears of the same events.
  if (!isMainWindow()) return
  const flashes = shouldFlashOnEvent(kind)
  if (flashes) void flashMainWindow()
  if (!shouldNotifyOs(kind)) return
  try {
    if (Notification.permission === 'default') await Notification.requestPermission()
    // A window of ours that closes, such as the one to connect in, gives it back a moment later.
    if (!document.hasFocus()) await new Promise((resolve) => setTimeout(resolve, FOCUS_RETURNS_WITHIN_MS))
    const isNoticed = document.hasFocus() && !flashes && !isOutOfSight
    if (Notification.permission !== 'granted' || isNoticed) return
    const body = asPartOfLine(text).slice(0, MOST_CHARACTERS)
    const options = { body, icon, silent: false, tag: name, renotify: name !== undefined }
    new Notification(title, options).addEventListener('click', () => {
      brondalInvoke('app.showMainWindow').catch(() => {})
      open?.()
    })
  } catch {
    // Not every system has notifications.
  }
}

async function flashMainWindow(): Promise<void> {
  await brondalInvoke('app.flashWindow').catch(() => {})
}

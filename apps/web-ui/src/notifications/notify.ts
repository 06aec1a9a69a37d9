import { isMainWindow } from '../app/window-route.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { readSetting } from '../settings/settings.ts'
import { shouldFlashOnEvent, shouldNotifyOs } from './event-kinds.ts'
import type { EventKind } from './event-settings.ts'

/** Tells people of an event outside of the window, in the ways that they chose for its kind. */
export async function showOsNotification(title: string, body: string, kind: EventKind): Promise<void> {
  // Every window hears of the same events.
  if (!isMainWindow()) return
  const flashes = shouldFlashOnEvent(kind)
  if (flashes) void flashMainWindow()
  if (!shouldNotifyOs(kind)) return
  try {
    if (Notification.permission === 'default') await Notification.requestPermission()
    if (Notification.permission !== 'granted' || (document.hasFocus() && !flashes)) return
    new Notification(title, { body, silent: false })
  } catch {
    // Not every system has notifications.
  }
}

export async function flashMainWindow(): Promise<void> {
  await brondalInvoke('app.flashWindow').catch(() => {})
}

/** The words that people want to be told of, separated by commas or line breaks. */
export function readHighlightWords(): string[] {
  return readSetting('brondal.settings.chat.highlightWords')
    .split(/[\r\n,]/)
    .map((word) => word.trim())
    .filter(Boolean)
}

/** Whether a chat line names the person or one of their words. */
export function chatMessageMatchesHighlight(text: string, words: string[], nickname = ''): boolean {
  const wanted = [...words, nickname].map((word) => word.trim()).filter(Boolean)
  return wanted.some((word) => {
    const literally = word.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')
    return new RegExp(`(?<![\\p{L}\\p{N}_])${literally}(?![\\p{L}\\p{N}_])`, 'iu').test(text)
  })
}

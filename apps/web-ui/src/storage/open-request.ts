import { brondalInvoke } from '../bridge/brondal.ts'
import { writeStored } from './stored.ts'

/** A dialog of one window that every window may open. The record in local storage is what the others hear. */
type OpenRequest = { key: string; event: string }

/** Each record has to differ from the last one, or nobody hears it: put the time into it. */
export function requestOpen({ key, event }: OpenRequest, record = String(Date.now())): void {
  writeStored(key, record)
  window.dispatchEvent(new Event(event))
}

/** The same for a dialog of the main window, which comes to the front with it. */
export async function openInMainWindow(request: OpenRequest, record?: string): Promise<void> {
  requestOpen(request, record)
  await brondalInvoke('app.showMainWindow').catch(() => {})
}

/** The handler gets the record when another window asks, and nothing when this one does. */
export function onOpenRequest({ key, event }: OpenRequest, handler: (record?: string) => void): () => void {
  const closing = new AbortController()
  const { signal } = closing
  window.addEventListener(event, () => handler(), { signal })
  window.addEventListener(
    'storage',
    (change) => {
      if (change.key === key && change.newValue) handler(change.newValue)
    },
    { signal },
  )
  return () => closing.abort()
}

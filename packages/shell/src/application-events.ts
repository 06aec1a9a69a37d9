import { EventEmitter } from 'node:events'

/**
 * Events for the application. A listener that fails is reported like any uncaught error, but harms none of our own
 * work, which may be in the middle of what Chromium or a page has sent.
 */
export class ApplicationEvents<Events extends Record<keyof Events, unknown[]>> extends EventEmitter<Events> {
  override emit: EventEmitter<Events>['emit'] = (...event) => {
    try {
      return super.emit(...event)
    } catch (error) {
      throwApart(error)
      return true
    }
  }
}

/** What the application has done wrong is not for those of us who have called it. */
export function throwApart(error: unknown): void {
  queueMicrotask(() => {
    throw error
  })
}

/** Goes with an event whose usual consequence a listener can prevent. */
export class PreventableEvent {
  defaultPrevented = false

  preventDefault(): void {
    this.defaultPrevented = true
  }
}

/** Answers whether the listeners let something happen. */
export function mayHappen(tellListeners: (event: PreventableEvent) => void): boolean {
  const event = new PreventableEvent()
  tellListeners(event)
  return !event.defaultPrevented
}

import { act, type ReactNode } from 'react'
import { createRoot, type Root } from 'react-dom/client'
import { afterEach } from 'vitest'
import { I18nProvider } from '../i18n/I18nProvider.tsx'

Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })

// jsdom has no modal dialogs yet.
HTMLDialogElement.prototype.showModal ??= function showModal(this: HTMLDialogElement) {
  this.open = true
}
HTMLDialogElement.prototype.close ??= function close(this: HTMLDialogElement) {
  this.open = false
}
// It lays nothing out either, so nothing is out of view and no size ever changes.
Element.prototype.scrollIntoView ??= () => {}
globalThis.ResizeObserver ??= class {
  observe() {}
  unobserve() {}
  disconnect() {}
}

let roots: Root[] = []
afterEach(async () => {
  await act(async () => {
    for (const root of roots) root.unmount()
  })
  roots = []
  document.body.replaceChildren()
})

/** Draws a view as the pages do, with German texts. It goes when the test ends. */
export async function draw(view: ReactNode): Promise<HTMLElement> {
  const page = document.body.appendChild(document.createElement('div'))
  const root = createRoot(page)
  roots.push(root)
  await act(async () => root.render(<I18nProvider>{view}</I18nProvider>))
  return page
}

/** Fires events one after the other and lets React draw what follows from them. */
export async function fire(target: EventTarget, ...events: Event[]): Promise<void> {
  await act(async () => {
    for (const event of events) target.dispatchEvent(event)
  })
}

export async function type(field: HTMLInputElement | HTMLTextAreaElement, text: string): Promise<void> {
  const { set } = Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), 'value')!
  // React only hears of a change that went past its own setter.
  set!.call(field, text)
  await fire(field, new Event('input', { bubbles: true }))
}

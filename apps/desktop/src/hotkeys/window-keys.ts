import { mouseEventMatches } from '@brondal/shared/hotkeys/capture.ts'
import { eventMatches } from '@brondal/shared/hotkeys/match.ts'
import { BrowserWindow, type KeyInput, type MouseInput } from '@brondal/shell/index.ts'
import type { KeyChange } from './key-change.ts'

/** The keys and mouse buttons of one window. When it cannot hear of a release any more, all of them are let go. */
export function followWindowKeys(
  window: BrowserWindow,
  hear: (change: KeyChange) => void,
  letGo: () => void,
): void {
  const page = window.webContents
  page.on('before-input-event', (input) => input.isAutoRepeat || hear(changeOf(input, 'window')))
  page.on('before-mouse-event', (input) => hear(changeOf(input, 'window')))
  window.on('blur', letGo)
  // While people are in another window, the keys are held there.
  const letGoHere = () => [null, window].includes(BrowserWindow.getFocusedWindow()) && letGo()
  for (const event of ['hide', 'closed'] as const) window.on(event, letGoHere)
  for (const event of ['lost-keys', 'did-start-loading', 'render-process-gone'] as const)
    page.on(event, letGoHere)
}

export const changeOf = (input: KeyInput | MouseInput, from: KeyChange['from']) =>
  'button' in input ? buttonChange(input, from) : keyChange(input, from)

const modifiersOf = ({ control, shift, alt, meta }: KeyInput | MouseInput) => ({
  ctrlKey: control,
  shiftKey: shift,
  altKey: alt,
  metaKey: meta,
})

function keyChange(input: KeyInput, from: KeyChange['from']): KeyChange {
  const { type, key, code, isNeeded = false, isAlone = false } = input
  const event = { key, code, ...modifiersOf(input) }
  return {
    ...{ from, isNeeded, isAlone },
    key: code || key,
    isDown: type === 'keyDown',
    matches: (binding, withOthers) => eventMatches(binding, event, withOthers),
  }
}

function buttonChange(input: MouseInput, from: KeyChange['from']): KeyChange {
  const { type, button } = input
  const event = { button, ...modifiersOf(input) }
  return {
    ...{ from, isNeeded: false, isAlone: false },
    key: `button ${button}`,
    isDown: type === 'mouseDown',
    matches: (binding, withOthers) => mouseEventMatches(binding, event, withOthers),
  }
}

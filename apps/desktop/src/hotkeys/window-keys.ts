import { mouseEventMatches } from '@brondal/shared/hotkeys/capture.ts'
import { eventMatches } from '@brondal/shared/hotkeys/match.ts'
import type { BrowserWindow, KeyInput, MouseInput } from '@brondal/shell/index.ts'
import type { KeyChange } from './key-change.ts'

/** The keys and mouse buttons of one window. When it cannot hear of a release any more, all of them are let go. */
export function followWindowKeys(
  window: BrowserWindow,
  hear: (change: KeyChange) => void,
  letGo: () => void,
): void {
  const page = window.webContents
  page.on('before-input-event', (input) => input.isAutoRepeat || hear(changeOf(input)))
  page.on('before-mouse-event', (input) => hear(changeOf(input)))
  for (const event of ['blur', 'hide', 'closed'] as const) window.on(event, letGo)
  for (const event of ['did-start-loading', 'render-process-gone'] as const) page.on(event, letGo)
}

export const changeOf = (input: KeyInput | MouseInput) =>
  'button' in input ? buttonChange(input) : keyChange(input)

const modifiersOf = ({ control, shift, alt, meta }: KeyInput | MouseInput) => ({
  ctrlKey: control,
  shiftKey: shift,
  altKey: alt,
  metaKey: meta,
})

function keyChange(input: KeyInput): KeyChange {
  const { type, key, code } = input
  const event = { key, code, ...modifiersOf(input) }
  return {
    key: code || key,
    isDown: type === 'keyDown',
    matches: (binding, withOthers) => eventMatches(binding, event, withOthers),
  }
}

function buttonChange(input: MouseInput): KeyChange {
  const { type, button } = input
  const event = { button, ...modifiersOf(input) }
  return {
    key: `button ${button}`,
    isDown: type === 'mouseDown',
    matches: (binding, withOthers) => mouseEventMatches(binding, event, withOthers),
  }
}

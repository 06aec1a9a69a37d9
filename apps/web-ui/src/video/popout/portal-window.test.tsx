// @vitest-environment jsdom
import { CHANNEL_VIDEO_POPOUT_FRAME } from '@brondal/shared/video/popout-frames.ts'
import { act, useState } from 'react'
import { createPortal } from 'react-dom'
import { afterEach, expect, test, vi } from 'vitest'
import { draw, type } from '../../testing/draw.tsx'
import { resetStore } from '../../testing/store.ts'
import { ensureThemeElement } from '../../theme/active-theme.ts'
import { usePortalWindow } from './use-portal-window.ts'

afterEach(() => {
  vi.restoreAllMocks()
  // `onClosed` is shared by the tests of this file, and each counts its calls from zero.
  onClosed.mockClear()
})

const onClosed = vi.fn()
let setOpen: (isOpen: boolean) => void

function Pictures() {
  const [isOpen, set] = useState(true)
  // Hands the setter out, so that a test can open and close the window from outside the component.
  setOpen = set
  const root = usePortalWindow(CHANNEL_VIDEO_POPOUT_FRAME, isOpen, onClosed, 'Pictures')
  const view = (
    <>
      <p>Drawn</p>
      <form className="watch-together-search">
        <input />
      </form>
      <button type="button">Stop</button>
    </>
  )
  // 'None' appears in the page only while there is no root. With a window open the page itself
  // stays empty, because the view is drawn in the other document.
  return root ? createPortal(view, root) : <p>None</p>
}

/** Another page, as `window.open` gives it. */
function openWindows() {
  const children: Window[] = []
  vi.spyOn(window, 'open').mockImplementation(() => {
    // An iframe has a window and document of its own, but `contentWindow` exists only once it is
    // attached.
    const child = document.documentElement.appendChild(document.createElement('iframe')).contentWindow!
    children.push(child)
    // `close` is replaced so that a test can see the call; the returned object is still the real
    // window of the iframe.
    return Object.assign(child, { close: vi.fn() })
  })
  return children
}

test('a window of its own looks like this page, and goes on to', async () => {
  document.documentElement.dataset.theme = 'light'
  const children = openWindows()
  await draw(<Pictures />)
  const { documentElement, head, body, title } = children[0]!.document
  expect([documentElement.dataset.theme, title, body.textContent]).toEqual([
    'light',
    'Pictures',
    expect.stringContaining('Drawn'),
  ])

  delete document.documentElement.dataset.theme
  document.documentElement.lang = 'fa'
  document.head.appendChild(document.createElement('style')).textContent = 'p { color: red }'
  const spy = 'input[value^="a"] { color: blue }'
  ensureThemeElement().textContent = `p { color: green } ${spy}`
  // Mutation observers report in a microtask, so the changes above reach the other document only
  // after this wait.
  await act(async () => {})
  expect([documentElement.dataset.theme, documentElement.lang]).toEqual([undefined, 'fa'])
  expect(head.textContent).toContain('red')
  // The mirrored theme is appended to the root element after head and body, hence the last child.
  // Of the two rules in the theme, only the green one may arrive; the one that selects by the
  // value of an input is left out.
  const { sheet } = documentElement.lastElementChild as HTMLStyleElement
  expect(Array.from(sheet!.cssRules, ({ cssText }) => cssText)).toEqual([expect.stringContaining('green')])
})

test('there people talk with a blank until they write, and press nothing with it', async () => {
  resetStore({ connectionState: 'connected' })
  const children = openWindows()
  await draw(<Pictures />)
  const view = children[0]!
  // `dispatchEvent` returns false when a listener called `preventDefault`, so `press` is true when
  // the key was held back.
  const press = (type: string) =>
    !view.dispatchEvent(new KeyboardEvent(type, { key: ' ', code: 'Space', view: view, cancelable: true }))
  /** Whether a blank does nothing, and whether the main process hears that people write with it. */
  const blank = () => ({ isKept: press('keydown') && press('keyup'), isNeeded: press('shell-key') })
  const field = view.document.querySelector('input')!
  field.focus()
  // Focus in an empty field is not yet writing: the blank is still kept from it.
  expect(blank()).toEqual({ isKept: true, isNeeded: false })
  await type(field, 'two words')
  expect(blank()).toEqual({ isKept: false, isNeeded: true })
  view.document.querySelector('button')!.focus()
  // After the pointer goes down with the focus on a button, the blank is for talking again,
  // although the field still holds its text.
  view.dispatchEvent(new Event('pointerdown'))
  expect(blank()).toEqual({ isKept: true, isNeeded: false })
  // After a click on "Search", the next words go nowhere.
  view.dispatchEvent(new KeyboardEvent('keydown', { key: 'a', code: 'KeyA', view }))
  expect(blank()).toEqual({ isKept: false, isNeeded: true })
})

test('where no window opens, nobody goes on waiting for one', async () => {
  vi.spyOn(window, 'open').mockReturnValue(null)
  const page = await draw(<Pictures />)
  // `window.open` gives null when it is blocked. The caller hears of it once, just as if people
  // had closed the window.
  expect([page.textContent, onClosed.mock.calls.length]).toEqual(['None', 1])
})

test('only people who close the window are heard of, and once', async () => {
  const children = openWindows()
  const page = await draw(<Pictures />)
  await act(async () => void children[0]!.dispatchEvent(new Event('pagehide')))
  // The first `pagehide` removes the listener, so the second must not be counted.
  await act(async () => void children[0]!.dispatchEvent(new Event('pagehide')))
  expect([page.textContent, onClosed.mock.calls.length]).toEqual(['None', 1])

  // `isOpen` is still true after people closed the window. It has to go to false and back before
  // the effect runs again and opens a second one.
  await act(async () => setOpen(false))
  await act(async () => setOpen(true))
  expect(page.textContent).toBe('')
  await act(async () => setOpen(false))
  // The count is still 1 from before: closing from this page calls `close` on the window but does
  // not report it through `onClosed`.
  expect([page.textContent, onClosed.mock.calls.length]).toEqual(['None', 1])
  expect(children[1]!.close).toHaveBeenCalled()
})

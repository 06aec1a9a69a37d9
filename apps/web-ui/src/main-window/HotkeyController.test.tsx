// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import { captureHotkey } from '../hotkeys/capture.ts'
import { saveHotkeys } from '../hotkeys/stored.ts'
import { followTyping } from '../keyboard/typing.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire, type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { HotkeyController } from './HotkeyController.tsx'

followTyping()

const actions = { toggleMuted: vi.fn(async () => {}), toggleAway: vi.fn(), disconnect: vi.fn(async () => {}) }
const done = () => Object.entries(actions).flatMap(([name, { mock }]) => mock.calls.map(() => name))

beforeEach(() => {
  vi.useRealTimers()
  // Nobody is still typing.
  window.dispatchEvent(new Event('pointerdown'))
  localStorage.clear()
  vi.clearAllMocks()
  resetStore({ ...actions, connectionState: 'connected' })
})

type Press = { key: string; code?: string; ctrlKey?: boolean; repeat?: boolean; up?: boolean }

/** Answers whether the key has kept what the browser does with it, such as to write or to scroll. */
async function press({ up, key, code = `Key${key.toUpperCase()}`, ...more }: Press): Promise<boolean> {
  const event = new KeyboardEvent(up ? 'keyup' : 'keydown', {
    ...{ key, code, bubbles: true, cancelable: true },
    ...more,
  })
  await fire(document.activeElement!, event)
  return !event.defaultPrevented
}

/** What the main process hears of a key together with it. */
const isNeeded = (pressed: Press) =>
  !window.dispatchEvent(new KeyboardEvent('shell-key', { cancelable: true, ...pressed }))

async function openWindow(globalCapable = false) {
  const bridge = connectBridge((name) => name === 'voice.configureHotkeys' && { globalCapable })
  bridge.served.push('voice.configureHotkeys')
  const page = await draw(
    <>
      <HotkeyController />
      <div className="chat-composer">
        <textarea />
      </div>
      <div role="menu" tabIndex={-1} />
      <input type="range" />
      <button type="button">Mikrofon</button>
    </>,
  )
  return { ...bridge, page, focus: (selector: string) => page.querySelector<HTMLElement>(selector)?.focus() }
}

const blank = { key: ' ', code: 'Space' }

test.each([
  { where: 'button', writes: [], does: ['toggleMuted', 'toggleAway', 'disconnect'] },
  { where: 'input', writes: [], does: ['toggleMuted', 'toggleAway', 'disconnect'] },
  { where: 'textarea', writes: ['m', 'a'], does: ['disconnect'] },
  { where: '[role=menu]', writes: ['m', 'a', ' '], does: ['disconnect'] },
])('with the focus in $where, keys write $writes and do $does', async ({ where, writes, does }) => {
  const { focus } = await openWindow()
  focus(where)
  const written: string[] = []
  for (const pressed of [{ key: 'm' }, { key: 'a' }, { key: 'd', ctrlKey: true }, blank]) {
    if (await press(pressed)) written.push(pressed.key)
    await press({ ...pressed, up: true })
  }
  expect([written, done()]).toEqual([writes, does])
})

test('in full screen, letters open no microphone, but people talk with their key', async () => {
  const { focus } = await openWindow()
  focus('button')
  Object.assign(document, { fullscreenElement: document.body })
  expect([await press({ key: 'm' }), await press(blank), done()]).toEqual([true, false, []])
  Object.assign(document, { fullscreenElement: null })
})

test('nobody leaves a server by a key while they write or a dialog is open, but everybody can be silent', async () => {
  saveHotkeys({ toggleMute: 'ctrl+m' })
  const { page, focus } = await openWindow()
  const pressBoth = async () => {
    for (const key of ['d', 'm']) {
      await press({ key, ctrlKey: true })
      await press({ key, up: true })
    }
    return done()
  }
  focus('textarea')
  await type(page.querySelector('textarea')!, 'Hallo')
  expect(await pressBoth()).toEqual(['toggleMuted'])
  focus('button')
  page.append(Object.assign(document.createElement('dialog'), { open: true }))
  expect(await pressBoth()).toEqual(['toggleMuted', 'toggleMuted'])
  page.querySelector('dialog')!.remove()
  expect(await pressBoth()).toContain('disconnect')
})

test('letters do nothing else when their field goes while people type', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const { page, focus } = await openWindow()
  const write = async () => {
    focus('input:not([type])')
    await type(page.querySelector('input:not([type])')!, 'Hallo')
  }
  page.append(document.createElement('input'))
  await write()
  await press({ key: 'Enter', code: 'Enter' })
  focus('button')
  expect(await press({ key: 'm' })).toBe(false)

  await write()
  page.querySelector('input:not([type])')!.remove()
  for (const key of ['m', 'Enter', 'm']) {
    vi.advanceTimersByTime(2500)
    await press({ key })
    await press({ key, up: true })
  }
  expect(done()).toEqual(['toggleMuted'])
  expect(isNeeded(blank)).toBe(true)
  vi.advanceTimersByTime(5000)
  expect(isNeeded(blank)).toBe(false)
  await press({ key: 'm' })
  expect(done()).toEqual(['toggleMuted', 'toggleMuted'])
})

test('a held key neither scrolls nor writes, until people have begun to write', async () => {
  const { page, focus } = await openWindow()
  focus('textarea')
  expect([await press(blank), await press({ ...blank, repeat: true })]).toEqual([false, false])
  // Whoever comes back from another program may still hold it.
  await fire(window, new Event('blur'))
  expect(await press({ ...blank, repeat: true })).toBe(false)
  await press({ ...blank, up: true })
  await type(page.querySelector('textarea')!, '  ')
  expect([await press(blank), isNeeded(blank), isNeeded({ key: 'm' })]).toEqual([false, false, true])
  await type(page.querySelector('textarea')!, 'Hallo')
  expect([await press(blank), await press({ ...blank, repeat: true })]).toEqual([true, true])
  expect([isNeeded(blank), isNeeded({ key: 'F8', code: 'F8' })]).toEqual([true, false])

  resetStore({ connectionState: 'disconnected' })
  focus('button')
  expect(await press(blank)).toBe(true)
})

test('whoever holds the talk key while the connection comes back writes no blanks', async () => {
  const { focus } = await openWindow()
  focus('textarea')
  resetStore({ connectionState: 'reconnecting' })
  const written = [await press(blank), await press({ ...blank, repeat: true })]
  resetStore({ connectionState: 'connected' })
  written.push(await press({ ...blank, repeat: true }), await press({ key: 'h' }))
  expect(written).toEqual([false, false, false, true])
})

test('people talk with a blank again soon after their message field takes no more letters', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const { page, focus } = await openWindow()
  const field = page.querySelector('textarea')!
  focus('textarea')
  await type(field, 'Hallo')
  field.readOnly = true
  expect(await press(blank)).toBe(true)
  vi.advanceTimersByTime(5000)
  expect(await press(blank)).toBe(false)

  // Whoever has been moved may not see that the chat of the channel before takes nothing.
  await type(field, '')
  vi.advanceTimersByTime(5000)
  await press({ key: 'c', ctrlKey: true })
  expect(isNeeded(blank)).toBe(false)
  await press({ key: 'a' })
  expect([await press(blank), isNeeded(blank)]).toEqual([true, true])
})

test('whoever holds Ctrl to talk writes meanwhile, and uses no shortcut', async () => {
  saveHotkeys({ ptt: 'ctrlright' })
  const { page, focus } = await openWindow()
  const write = vi.fn()
  document.execCommand = write
  const keyboard = { getLayoutMap: async () => new Map([['Backquote', '^']]) }
  Object.assign(navigator, { keyboard })
  const shortcuts: string[] = []
  const hear = ({ key, ctrlKey }: KeyboardEvent) => ctrlKey && shortcuts.push(key)
  page.addEventListener('keydown', hear)
  focus('textarea')
  const s = { key: 's', ctrlKey: true }
  const dead = { key: 'Dead', code: 'Backquote', ctrlKey: true }
  await press(ctrl)
  for (const pressed of [
    s,
    dead,
    { ...s, key: 'e' },
    dead,
    { ...s, key: 't' },
    dead,
    dead,
    { ...s, key: 'Delete' },
  ])
    await press(pressed)
  // With the other Ctrl key it is one again.
  await press({ ...ctrl, code: 'ControlLeft' })
  await press(s)
  expect(shortcuts).toEqual(['Control', 's'])
  const written = write.mock.calls.map(([command, , text]) => text ?? command)
  expect(written).toEqual(['s', 'ê', '^t', '^', 'forwardDelete'])
})

test('a mouse button that the main process tells of acts once', async () => {
  saveHotkeys({ toggleMute: 'mouse4' })
  const { emit } = await openWindow(true)
  await fire(document.body, new MouseEvent('mousedown', { button: 3, bubbles: true }))
  expect(done()).toEqual([])
  emit('voice.hotkeyPressed', { action: 'toggleMute', isElsewhere: true })
  emit('voice.hotkeyPressed', { action: 'constructor', isElsewhere: false })
  expect(done()).toEqual(['toggleMuted'])
})

const ctrl = { key: 'Control', code: 'ControlRight', ctrlKey: true }

test.each([
  { meanwhile: 'nothing', acts: true },
  {
    meanwhile: 'a copied text',
    event: new KeyboardEvent('keydown', { key: 'c', ctrlKey: true }),
    acts: false,
  },
  { meanwhile: 'a click', event: new MouseEvent('mousedown'), acts: false },
  { meanwhile: 'a turn of the wheel', event: new WheelEvent('wheel'), acts: false },
  { meanwhile: 'another window', event: new Event('blur'), acts: false },
])('Ctrl alone, and $meanwhile until its release, mutes: $acts', async ({ event, acts }) => {
  // As earlier versions have stored it.
  localStorage.setItem('brondal.hotkeys', '{"toggleMute":"ctrlright"}')
  await openWindow()
  await press(ctrl)
  await press({ ...ctrl, repeat: true })
  expect(done()).toEqual([])
  if (event) await fire(window, event)
  await press({ ...ctrl, ctrlKey: false, up: true })
  expect(done()).toEqual(acts ? ['toggleMuted'] : [])
})

test.each([
  { recorded: 'ctrl+m', presses: [ctrl, { key: 'm', ctrlKey: true }] },
  { recorded: 'ctrlright', presses: [ctrl, { ...ctrl, ctrlKey: false, up: true }] },
  { recorded: 'a', presses: [{ key: 'a' }] },
  { recorded: '', presses: [{ key: 'Dead', code: 'Backquote' }] },
  { recorded: null, presses: [{ key: 'Escape', code: 'Escape' }] },
])('recording "$recorded" does nothing else', async ({ recorded, presses }) => {
  const { page } = await openWindow()
  const heard = vi.fn()
  page.addEventListener('keydown', heard)
  const captured = captureHotkey(new AbortController().signal)
  for (const pressed of presses) await press(pressed)
  expect(await captured).toBe(recorded)
  expect([done(), heard.mock.calls]).toEqual([[], []])

  await press({ key: 'm' })
  expect(done()).toEqual(['toggleMuted'])
})

import { EventEmitter } from 'node:events'
import { soon } from '@brondal/shared/testing/soon.ts'
import { BrowserWindow, type KeyInput, type MouseInput } from '@brondal/shell/index.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setCapturing } from './capturing.ts'
import type { KeyChange } from './key-change.ts'
import type { SystemKeyListener } from './key-listener.ts'
import { createNativePptService } from './service.ts'
import type { SystemKeys } from './system-keys.ts'

beforeEach(() => void vi.spyOn(console, 'info').mockReturnValue())
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

const free = { control: false, alt: false, shift: false, meta: false }
const key = (
  type: 'keyDown' | 'keyUp',
  code: string,
  typed = code,
  more: Partial<KeyInput> = {},
): KeyInput => ({
  ...{ type, code, key: typed, isAutoRepeat: false, ...free },
  ...more,
})
const button = (type: 'mouseDown' | 'mouseUp', number: number): MouseInput => ({
  type,
  button: number,
  ...free,
})

/** The application with the focus, and what its hotkeys have done. */
function openMainWindow(system: SystemKeys | null = null) {
  const heard: string[] = []
  const voice = {
    setPttHeld: (isHeld: boolean) => void heard.push(isHeld ? 'talk' : 'silence'),
    onWhisperAuxHold: (id: string, isHeld: boolean) => void heard.push(`${id} ${isHeld}`),
    closeMicrophone: () => void heard.push('microphone closed'),
    keepFromChannel: vi.fn(),
  }
  const send = (_: string, { action }: { action: string }) => heard.push(action)
  const page = Object.assign(new EventEmitter(), { send })
  const window = Object.assign(new EventEmitter(), { webContents: page })
  const focused = vi.spyOn(BrowserWindow, 'getFocusedWindow')
  const focus = (isHere: boolean) =>
    focused.mockReturnValue(isHere ? (window as unknown as BrowserWindow) : null)
  focus(true)
  const service = createNativePptService(voice, system)
  service.followMainWindow(window as unknown as BrowserWindow)
  return {
    ...{ service, window, page, focus },
    isKeptFromChannel: () => voice.keepFromChannel.mock.lastCall?.[0],
    capture: (isCapturing: boolean) => setCapturing(window as unknown as BrowserWindow, isCapturing),
    press: (...input: KeyInput[]) => input.map((one) => page.emit('before-input-event', one)),
    click: (...input: MouseInput[]) => input.map((one) => page.emit('before-mouse-event', one)),
    heard: () => heard.splice(0),
  }
}

test('the main window holds the hotkeys, by whatever the key types when it is released', () => {
  const { service, press, click, heard } = openMainWindow()
  service.configure({ enabled: true, binding: 'shift+?' })
  service.configureAuxiliaryHolds([
    { id: 'friends', binding: 'mouse4' },
    { id: 'lobby', binding: 'ctrlright' },
  ])
  const shifted = { shift: true }
  press(
    key('keyDown', 'Minus', '?', shifted),
    key('keyDown', 'Minus', '?', { ...shifted, isAutoRepeat: true }),
    key('keyUp', 'Minus', 'ß'),
  )
  expect(heard()).toEqual(['talk', 'silence'])
  click(button('mouseDown', 3), button('mouseUp', 0), { ...button('mouseUp', 3), ...shifted })
  press(
    key('keyDown', 'ControlRight', 'Control', { control: true, ...shifted }),
    key('keyUp', 'ControlRight', 'Control'),
  )
  expect(heard()).toEqual(['friends true', 'friends false', 'lobby true', 'lobby false'])
})

test('of two whisper lists with one key, the first begins last, and is heard', () => {
  const { service, press, heard } = openMainWindow()
  service.configureAuxiliaryHolds(['first', 'second'].map((id) => ({ id, binding: 'f8' })))
  press(key('keyDown', 'F8'))
  expect(heard()).toEqual(['second true', 'first true'])
})

test('a key that nobody can hear of any more is let go', () => {
  const { service, window, page, press, heard } = openMainWindow()
  const talkWith = (binding: string, enabled = true) => service.configure({ enabled, binding })
  const ends = [
    () => window.emit('blur'),
    () => window.emit('hide'),
    () => page.emit('did-start-loading'),
    () => page.emit('render-process-gone'),
    () => talkWith('f8'),
    () => talkWith('space', false),
  ]
  for (const end of ends) {
    talkWith('space')
    press(key('keyDown', 'Space', ' '))
    // The page tells its hotkeys whenever it changes something about them.
    talkWith('space')
    expect(heard()).toEqual(['talk'])
    end()
    expect(heard()).toEqual(['silence'])
    press(key('keyUp', 'Space', ' '))
    expect(heard()).toEqual([])
  }
})

test('what a page needs itself is no hotkey, nor is what people record as one', () => {
  const { service, focus, capture, press, click, heard } = openMainWindow()
  service.configure({ enabled: true, binding: 'space' })
  service.configureAuxiliaryHolds([{ id: 'mouse', binding: 'mouse3' }])
  function pressAll(isNeeded: boolean) {
    press(key('keyDown', 'Space', ' ', { isNeeded }), key('keyUp', 'Space', ' ', { isNeeded }))
    click(button('mouseDown', 1), button('mouseUp', 1))
    return heard().filter((event) => !/silence|false/.test(event))
  }
  // Whatever window has the focus by what we know: the news may be late.
  for (const isFocused of [true, false]) {
    focus(isFocused)
    expect([pressAll(false), pressAll(true)]).toEqual([['talk', 'mouse true'], ['mouse true']])
  }
  focus(true)
  capture(true)
  expect(pressAll(false)).toEqual([])
  capture(false)
  expect(pressAll(false)).toEqual(['talk', 'mouse true'])
})

test('what people hold counts with other modifiers as well, unless a hotkey names them', () => {
  const { service, press, click, heard } = openMainWindow()
  service.configure({ enabled: true, binding: 'f8' })
  service.configureAuxiliaryHolds([
    { id: 'friends', binding: 'ctrl+f8' },
    { id: 'mouse', binding: 'mouse4' },
    { id: 'letter', binding: 'c' },
  ])
  service.configureActions([{ id: 'toggleMute', binding: 'alt+f8' }])
  const [shift, control, alt] = [{ shift: true }, { control: true }, { alt: true }]
  const tap = (code: string, modifiers: Partial<KeyInput>) => {
    press(key('keyDown', code, code, modifiers), key('keyUp', code))
    return heard()
  }
  expect(tap('F8', shift)).toEqual(['talk', 'silence'])
  expect(tap('F8', control)).toEqual(['friends true', 'friends false'])
  expect(tap('F8', { ...control, ...shift })).toEqual(['friends true', 'friends false'])
  expect(tap('F8', alt)).toEqual([])
  click({ ...button('mouseDown', 3), ...shift }, button('mouseUp', 3))
  expect(heard()).toEqual(['mouse true', 'mouse false'])

  // Here it copies.
  expect(tap('KeyC', control)).toEqual([])
})

/** Tells of the keys in these bindings, whatever program they are pressed in. */
function openSystem(hears: SystemKeys['hears']) {
  const listenTo = vi.fn()
  const down = new Set<string>()
  let listener!: SystemKeyListener
  const system: SystemKeys = {
    reach: 'x11',
    hears,
    async open(given) {
      listener = given
      return { listenTo, isDown: async ({ key }) => down.has(key) }
    },
  }
  return {
    ...{ system, listenTo, down, letGo: () => listener.letGo() },
    change: (token: string, isDown: boolean, more: Partial<KeyChange> = {}) =>
      listener.hear({
        ...{ from: 'system', key: token, isDown, isNeeded: false, isAlone: false },
        matches: (binding) => binding === token,
        ...more,
      }),
  }
}

test('where all keys of the system are heard, they act in other programs, and bounce', async () => {
  vi.useFakeTimers()
  const { system, listenTo, change } = openSystem(() => true)
  const { service, window, focus, heard } = openMainWindow(system)
  service.configure({ enabled: true, binding: 'space' })
  service.configureAuxiliaryHolds([{ id: 'friends', binding: 'f7' }])
  service.configureActions([
    { id: 'toggleMute', binding: 'm' },
    { id: 'toggleAway', binding: 'f9' },
    { id: 'toggleDeafen', binding: 'mouse4' },
  ])
  await vi.advanceTimersByTimeAsync(0)
  expect(listenTo).toHaveBeenLastCalledWith(['space', 'f7', 'f9', 'mouse4'])

  // In our own windows, the page knows whether it writes.
  change('space', true)
  expect(heard()).toEqual([])
  focus(false)
  change('space', true)
  window.emit('blur')
  change('f7', true)
  change('f7', false)
  vi.advanceTimersByTime(100)
  change('f7', true)
  vi.advanceTimersByTime(200)
  expect(heard()).toEqual(['talk', 'friends true'])
  change('space', false)
  change('f7', false)
  vi.advanceTimersByTime(200)
  expect(heard()).toEqual(['silence', 'friends false'])

  for (const isDown of [true, false, true, false]) change('f9', isDown)
  vi.advanceTimersByTime(60)
  // The page handles its own keys, but no mouse button that we tell it of.
  focus(true)
  for (const token of ['f9', 'mouse4', 'm']) change(token, true)
  expect(heard()).toEqual(['toggleAway', 'toggleDeafen'])
})

test('a key that went to a window that was just opening acts as soon as the page before tells of that', async () => {
  vi.useFakeTimers()
  const { system, change } = openSystem(() => true)
  const { service, window, focus, press, heard } = openMainWindow(system)
  service.configureActions([{ id: 'toggleMute', binding: 'f9' }])
  await vi.advanceTimersByTimeAsync(0)
  function leave(hearsIt: boolean) {
    focus(true)
    change('f9', true)
    if (hearsIt) press(key('keyDown', 'F9'))
    change('f9', false)
    focus(false)
    window.emit('blur')
    vi.advanceTimersByTime(60)
    return heard()
  }
  expect([leave(true), leave(false), leave(true)]).toEqual([[], ['toggleMute'], []])
})

test.each([true, false])('Ctrl acts when it is released, if it was pressed alone: %s', async (isAlone) => {
  vi.useFakeTimers()
  const { system, change } = openSystem(() => true)
  const { service, focus, heard } = openMainWindow(system)
  focus(false)
  service.configureActions([{ id: 'toggleMute', binding: 'ctrl' }])
  await vi.advanceTimersByTimeAsync(0)
  change('ctrl', true)
  expect(heard()).toEqual([])
  change('ctrl', false, { isAlone })
  vi.advanceTimersByTime(60)
  expect(heard()).toEqual(isAlone ? ['toggleMute'] : [])
})

test('a key is held until it is up, whatever windows hear of it', async () => {
  vi.useFakeTimers()
  const { system, down } = openSystem((binding) => !['space', 'x'].includes(binding))
  const { service, window, page, press, heard } = openMainWindow(system)
  service.configure({ enabled: true, binding: 'space' })
  service.configureAuxiliaryHolds([{ id: 'friends', binding: 'x' }])
  for (const [code, typed] of [
    ['Space', ' '],
    ['KeyX', 'x'],
  ] as const) {
    down.add(code)
    press(key('keyDown', code, typed))
  }
  window.emit('blur')
  page.emit('lost-keys')
  await vi.advanceTimersByTimeAsync(1000)
  expect(heard()).toEqual(['talk', 'friends true'])
  // It only bounces.
  down.delete('Space')
  await vi.advanceTimersByTimeAsync(60)
  down.add('Space')
  await vi.advanceTimersByTimeAsync(1000)
  expect(heard()).toEqual([])
  down.delete('Space')
  await vi.advanceTimersByTimeAsync(200)
  expect(heard()).toEqual(['silence'])
  down.delete('KeyX')
  await vi.advanceTimersByTimeAsync(400)
  expect(heard()).toEqual(['friends false'])
})

test('from the press of a whisper key until its release, the channel hears nothing, wherever it whispers', async () => {
  const { system, listenTo, change } = openSystem((binding) => binding !== 'x')
  const { service, focus, press, heard, isKeptFromChannel } = openMainWindow(system)
  service.configureAuxiliaryHolds([{ id: 'friends', binding: 'x' }])
  await soon(() => expect(listenTo).toHaveBeenLastCalledWith(['x']))
  // A busy window has yet to say what the key is for.
  change('x', true)
  expect([isKeptFromChannel(), heard()]).toEqual([true, []])
  press(key('keyDown', 'KeyX', 'x'))
  expect([isKeptFromChannel(), heard()]).toEqual([true, ['friends true']])
  change('x', false)
  press(key('keyUp', 'KeyX', 'x'))
  expect(isKeptFromChannel()).toBe(false)

  // It writes, and nobody is whispered to.
  press(key('keyDown', 'KeyX', 'x', { isNeeded: true }))
  expect(isKeptFromChannel()).toBe(true)
  press(key('keyUp', 'KeyX', 'x', { isNeeded: true }))
  // It went to a window that was just opening.
  focus(false)
  vi.spyOn(BrowserWindow, 'unfocusedForMs').mockReturnValueOnce(1000)
  change('x', true)
  expect(isKeptFromChannel()).toBe(true)
  change('x', false)
  // In other programs, people write or play with it.
  change('x', true)
  expect(isKeptFromChannel()).toBe(false)
  change('x', false)
  service.configureAuxiliaryHolds([{ id: 'friends', binding: 'f8' }])
  change('f8', true)
  expect(isKeptFromChannel()).toBe(true)
})

test('where nobody knows whether the key of a whisper is still down, the microphone closes', () => {
  const { service, window, press, heard } = openMainWindow()
  service.configureAuxiliaryHolds([{ id: 'friends', binding: 'x' }])
  press(key('keyDown', 'KeyX', 'x'))
  const another = new EventEmitter() as unknown as BrowserWindow
  service.followWindow(Object.assign(another, { webContents: new EventEmitter() }))
  another.emit('closed')
  expect(heard()).toEqual(['friends true'])
  window.emit('blur')
  expect(heard()).toEqual(['microphone closed', 'friends false'])

  press(key('keyDown', 'KeyX', 'x'))
  service.configureAuxiliaryHolds([{ id: 'friends', binding: 'y' }])
  expect(heard()).toEqual(['friends true', 'microphone closed', 'friends false'])
})

test.each([
  { drawnBy: 'the main page', told: ['toggleMute', 'toggleDeafen'] },
  // It mutes by itself, and the main page would undo that.
  { drawnBy: 'a page with hotkeys', told: ['toggleDeafen'] },
])('in a window drawn by $drawnBy, people talk, and the main page is told $told', ({ drawnBy, told }) => {
  const { system, change } = openSystem((binding) => binding !== 'space')
  const { service, page, heard } = openMainWindow(system)
  const emitter = Object.assign(new EventEmitter(), { webContents: new EventEmitter() })
  const window = emitter as unknown as BrowserWindow
  if (drawnBy === 'the main page') page.emit('did-create-window', window)
  else service.followWindow(window)
  vi.mocked(BrowserWindow.getFocusedWindow).mockReturnValue(window)
  service.configure({ enabled: true, binding: 'space' })
  service.configureActions([
    { id: 'toggleMute', binding: 'f9' },
    { id: 'toggleDeafen', binding: 'mouse4' },
  ])
  for (const token of ['f9', 'mouse4']) change(token, true)
  expect(heard()).toEqual(told)
  emitter.webContents.emit('before-input-event', key('keyDown', 'Space', ' '))
  emitter.webContents.emit('before-input-event', key('keyUp', 'Space', ' '))
  expect(heard()).toEqual(['talk', 'silence'])
})

test('where the system tells of some keys only, the main window hears the others', async () => {
  const { system, listenTo, change, letGo } = openSystem((binding) => binding !== 'space')
  const { service, window, press, heard } = openMainWindow(system)
  service.configure({ enabled: true, binding: 'space' })
  await soon(() => expect(listenTo).toHaveBeenLastCalledWith([]))
  change('space', true)
  expect(heard()).toEqual([])
  press(key('keyDown', 'Space', ' '))
  window.emit('blur')
  expect(heard()).toEqual(['talk'])
  letGo()
  expect(heard()).toEqual(['silence'])

  service.configure({ enabled: true, binding: 'F8' })
  await soon(() => expect(listenTo).toHaveBeenLastCalledWith(['F8']))
  change('F8', true)
  // The window hears of it as well, and later: when the key may be down once more.
  press(key('keyDown', 'F8'), key('keyUp', 'F8'))
  window.emit('blur')
  expect(heard()).toEqual(['talk'])
  letGo()
  expect(heard()).toEqual(['silence'])
})

test('the log names the hotkeys once for each change, and whether other programs hear them', async () => {
  const { service } = openMainWindow(openSystem((binding) => binding !== 'space').system)
  for (const binding of ['space', 'space', 'f8', '']) service.configure({ enabled: true, binding })
  service.configureAuxiliaryHolds([])
  service.configureActions([{ id: 'toggleMute', binding: 'f9' }])
  await soon(() =>
    expect(vi.mocked(console.info).mock.calls.flat()).toEqual([
      '[ppt] LL-hook configure binding="space" global=no',
      '[ppt] LL-hook configure binding="f8" global=yes',
      '[ppt] LL-hook configure binding="" global=no',
      '[ppt] actions=1 global=yes',
    ]),
  )
})

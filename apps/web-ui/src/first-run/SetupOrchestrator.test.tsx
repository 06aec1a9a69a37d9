// @vitest-environment jsdom
import { act } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { promptForConnectNickname } from '../identity/nickname.ts'
import { typingNow } from '../keyboard/typing.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire, type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { SetupOrchestrator } from './SetupOrchestrator.tsx'
import { startAnswer } from './start-question.ts'

const COMPLETED = 'brondal.settings.setup.completed'

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('navigator', {
    userAgent: 'Linux',
    mediaDevices: Object.assign(new EventTarget(), { enumerateDevices: async () => [] }),
  })
  localStorage.clear()
  sessionStorage.clear()
  resetStore()
})
afterEach(() => {
  vi.useRealTimers()
})

const DEVICES = {
  inputs: [
    { id: 'yeti', name: 'Yeti', driver: 'pulse', isDefault: true },
    { id: 'webcam', name: 'Webcam', driver: 'pulse', isDefault: false },
  ],
  outputs: [],
}

/** The main window, 400 ms after its start. */
async function start(name = 'Standard Identität', answers: Record<string, () => unknown> = {}) {
  const bridge = connectBridge((request) => {
    if (request === 'identities.getActive') return { id: 'me', name }
    if (request === 'identities.list') return [{ id: 'me', name }]
    if (request === 'voice.listDevices') return DEVICES
    return answers[request]?.()
  })
  const page = await draw(<SetupOrchestrator />)
  await wait(400)
  // Only new people load the wizard.
  await act(() => vi.dynamicImportSettled())
  const text = () => page.querySelector('dialog')?.textContent ?? ''
  return {
    ...bridge,
    page,
    text,
    field: () => page.querySelector('input')!,
    press: () => act(async () => page.querySelector('form')!.requestSubmit()),
  }
}
const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

test.each([
  { who: 'somebody new', stored: {}, asks: 'Willkommen', completed: '0' },
  { who: 'a new one who was interrupted', stored: { [COMPLETED]: '0' }, name: 'Ada', asks: 'Willkommen' },
  { who: 'somebody with a name', stored: {}, name: 'Ada', asks: '', completed: '1' },
  {
    who: 'an earlier user without a name',
    stored: { 'brondal.settings.audio.inputDeviceId': '' },
    asks: 'Nickname wählen',
    completed: '1',
  },
  { who: 'a later start without a name', stored: { [COMPLETED]: '1' }, asks: 'Nickname wählen' },
])('$who sees "$asks"', async ({ stored, name, asks, completed }) => {
  for (const [key, text] of Object.entries(stored)) localStorage.setItem(key, text)
  const { text } = await start(name)
  expect(text()).toContain(asks)
  expect(text() === '').toBe(asks === '')
  if (completed) expect(localStorage.getItem(COMPLETED)).toBe(completed)
})

test.each([
  { who: 'somebody new', name: 'Standard Identität', reached: 0 },
  { who: 'somebody with a name', name: 'Ada', reached: 2 },
])('$who presses nothing that lies behind a question', async ({ name, reached }) => {
  connectBridge((request) => request === 'identities.getActive' && { id: 'me', name })
  const page = await draw(<SetupOrchestrator />)
  const press = vi.fn()
  for (const event of ['click', 'keydown']) page.addEventListener(event, press)
  await wait(399)
  for (const event of ['click', 'keydown']) await fire(page, new Event(event, { bubbles: true }))
  expect(press).toHaveBeenCalledTimes(reached)
})

test('new people choose a name and a microphone, and whoever asks meanwhile gets that name', async () => {
  const { press, text, field, page, invoke } = await start()
  const asked = promptForConnectNickname('Brondal User')
  // No letter of a name that comes too early is a hotkey.
  expect(typingNow()).toBe('capture')
  await press()
  await type(field(), ' neue identität ')
  await press()
  expect(text()).toContain('Bitte einen Nickname eingeben.')
  await type(field(), ' Ada ')
  await press()

  const microphone = page.querySelector('select')!
  microphone.value = 'webcam'
  await fire(microphone, new Event('change', { bubbles: true }))
  await wait(100)
  await press()
  expect(invoke).toHaveBeenCalledWith('voice.setInputDevice', { id: 'webcam', name: 'Webcam' })
  expect(invoke).not.toHaveBeenCalledWith('voice.setOutputDevice', expect.anything())
  for (const line of ['Nickname: Ada', 'Mikrofon: Webcam', 'Kein Gerät', 'Push-to-Talk-Taste: Leertaste'])
    expect(text()).toContain(line)

  await press()
  expect([text(), await asked, localStorage.getItem(COMPLETED)]).toEqual(['', 'Ada', '1'])
  expect(invoke).toHaveBeenCalledWith('identities.rename', { id: 'me', name: 'Ada' })
  // Later questions are for somebody else.
  expect([startAnswer(), typingNow()]).toEqual([null, 'nothing'])
})

test.each([
  { when: 'fails', answer: () => Promise.reject(new Error('Kein Platz')), says: 'Kein Platz' },
  { when: 'hangs', answer: () => new Promise(() => {}), says: 'zu lange' },
])('a name that cannot be kept because that $when keeps nobody out', async ({ answer, says }) => {
  const wizard = await start(undefined, { 'identities.rename': answer })
  await wizard.press()
  await type(wizard.field(), 'Ada')
  for (let step = 0; step < 3; step++) await wizard.press()
  await wait(3000)
  expect(wizard.text()).toContain(says)
  await wizard.press()
  expect(wizard.text()).toBe('')

  // The next start leads through it again. It knows the name that could not be kept.
  sessionStorage.clear()
  document.body.replaceChildren()
  const next = await start()
  expect(next.text()).toContain('Willkommen')
  await next.press()
  expect(next.field().value).toBe('Ada')
  for (let step = 0; step < 3; step++) await next.press()
  expect([next.text(), localStorage.getItem(COMPLETED)]).toEqual(['', '1'])
})

test('the question for a name keeps nobody out either', async () => {
  localStorage.setItem(COMPLETED, '1')
  const question = await start(undefined, {
    'identities.rename': () => Promise.reject(new Error('Kein Platz')),
  })
  await type(question.field(), 'Ada')
  await question.press()
  expect(question.text()).toContain('Kein Platz')
  await question.press()
  expect(question.text()).toBe('')
})

test('the way on logs people in, and a wrong password keeps nobody out', async () => {
  const login = vi.fn().mockRejectedValue(new Error('Falsch.'))
  const { press, text, field, page } = await start(undefined, { 'forum.login': login })
  const fill = async (password: string) => {
    await type(page.querySelectorAll('input')[1]!, 'Ada')
    await type(page.querySelectorAll('input')[2]!, password)
  }
  await press()
  await type(field(), 'Ada')
  await fill('wrong')
  await press()
  expect(text()).toContain('Falsch. Du kannst trotzdem weitermachen.')
  login.mockResolvedValue({ username: 'ada-account', userId: 7, verified: true })
  await fill('right')
  for (const next of ['Audiogeräte', 'ada-account']) {
    await press()
    expect(text()).toContain(next)
  }
  expect(login).toHaveBeenCalledTimes(2)
})

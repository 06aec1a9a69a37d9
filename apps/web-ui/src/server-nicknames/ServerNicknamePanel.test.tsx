// @vitest-environment jsdom
import type { ServerNicknameEntry } from '@brondal/shared/server-nicknames/records.ts'
import { expect, test } from 'vitest'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire, type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { ServerNicknamePanel } from './ServerNicknamePanel.tsx'

const ada = { username: 'Ada', userId: 1, verified: true }
const home: ServerNicknameEntry = { id: 7, nickname: 'home', host: '10.0.0.1', port: 9987, targetType: 'ip' }
/**
 * The whole text of the button must match, so a label that gains an icon or a space is no longer
 * found.
 */
const buttonIn = (page: Element, text: string) =>
  [...page.querySelectorAll('button')].find((button) => button.textContent === text)!
const click = (button: Element) => fire(button, new MouseEvent('click', { bubbles: true, detail: 1 }))
/**
 * The event goes straight to the form, so no submit button has to be found. It is cancelable so
 * that a preventDefault in the form's handler takes effect.
 */
const submit = (page: Element) =>
  fire(page.querySelector('form')!, new SubmitEvent('submit', { bubbles: true, cancelable: true }))

test('a refused change stays in the form for another try, and a taken one shows in the list', async () => {
  resetStore({ forumIdentity: ada })
  // The bridge reads this at each call, so flipping it later turns the refusal into a success
  // without connecting anew.
  let isTaken = true
  const { invoke } = connectBridge((name, payload) => {
    if (name === 'serverNicknames.update' && isTaken) throw new Error('Vergeben')
    // An update answers with the payload laid over the entry, so the list later shows what the
    // form really sent.
    const items = name === 'serverNicknames.list' ? [home] : [{ ...home, ...(payload as object) }]
    return { items, max: 5, expiryDays: 30 }
  })
  const page = await draw(<ServerNicknamePanel />)
  expect(page.textContent).toContain('1/5 · läuft in 30 Tagen ab')
  await click(buttonIn(page, 'Bearbeiten'))
  const nickname = page.querySelector('input')!
  await type(nickname, ' ')
  // A blank name is refused with a message of its own, which differs from the one the bridge
  // throws.
  await submit(page)
  expect(page.querySelector('[role="alert"]')!.textContent).toContain('erforderlich')
  await type(nickname, ' adas-place ')
  await submit(page)
  // After the refusal the field still has its spaces, because the typed text is left alone and
  // trimming touches what is sent.
  expect([nickname.value, page.querySelector('[role="alert"]')!.textContent]).toEqual([
    ' adas-place ',
    'Vergeben',
  ])
  isTaken = false
  await submit(page)
  // Apart from the trimmed nickname the payload equals the old entry, id included. As the last
  // call it also shows that no separate list request follows a change.
  expect(invoke.mock.lastCall).toEqual(['serverNicknames.update', { ...home, nickname: 'adas-place' }])
  expect([page.querySelector('li')!.textContent, nickname.value]).toEqual([
    expect.stringContaining('adas-place 10.0.0.1:9987 · IP'),
    '',
  ])
})

test('what could not be asked for is not said to be none', async () => {
  resetStore({ forumIdentity: ada })
  connectBridge(() => Promise.reject(new Error('Kein Netz.')))
  const page = await draw(<ServerNicknamePanel readOnly />)
  expect(page.querySelector('[role="alert"]')!.textContent).toBe('Kein Netz.')
  // Neither a count such as 0/5 nor the words for an empty list may appear, since a failed request
  // tells nothing about the number.
  expect(page.textContent).not.toMatch(/0\/5|Keine/)
})

test('without an account there is a word about it, and nobody is asked', async () => {
  resetStore()
  const { invoke } = connectBridge()
  expect((await draw(<ServerNicknamePanel readOnly />)).textContent).toContain('Forum-Login erforderlich')
  expect(invoke).not.toHaveBeenCalled()
})

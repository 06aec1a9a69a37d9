// @vitest-environment jsdom
import { act } from 'react'
import { beforeEach, expect, test } from 'vitest'
import { pendingConfirmation, settleConfirmation } from '../dialogs/confirm.ts'
import { writeSetting } from '../settings/settings.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire } from '../testing/draw.tsx'
import { createEmptyWhisperList } from '../whisper/lists.ts'
import { KeymapSettings } from './KeymapSettings.tsx'

beforeEach(() => localStorage.clear())

test('people bind, clear and reset keys, and always have one to talk', async () => {
  connectBridge()
  const page = await draw(<KeymapSettings />)
  const row = (name: string) =>
    [...page.querySelectorAll('button')].find(({ textContent }) => textContent.startsWith(name))!
  const click = (name: string) =>
    fire(row(name), ...['mousedown', 'click'].map((type) => new MouseEvent(type, { bubbles: true })))
  const press = (key: string) => fire(window, new KeyboardEvent('keydown', { key, code: key }))
  const boundTo = (name: string) => row(name).textContent.slice(name.length)

  // The second click goes on with another row.
  await click('Mikrofon umschalten')
  await click('Abwesend-Status umschalten')
  await press('F8')
  expect(['Mikrofon umschalten', 'Abwesend-Status umschalten'].map(boundTo)).toEqual(['M', 'F8'])

  await click('Push-to-Talk-Taste')
  await press('F9')
  expect(boundTo('Push-to-Talk-Taste')).toBe('F9')
  for (const name of ['Push-to-Talk-Taste', 'Mikrofon umschalten']) {
    await click(name)
    await press('Delete')
  }
  expect(['Push-to-Talk-Taste', 'Mikrofon umschalten'].map(boundTo)).toEqual(['Leertaste', 'Nicht belegt'])

  // Tab leads on, as everywhere.
  await click('Lautsprecher umschalten')
  const tab = new KeyboardEvent('keydown', { key: 'Tab', code: 'Tab', cancelable: true })
  await fire(window, tab)
  expect([tab.defaultPrevented, boundTo('Lautsprecher umschalten')]).toEqual([false, 'K'])

  // A key that already does something says so.
  await click('Lautsprecher umschalten')
  await press('F8')
  expect(boundTo('Lautsprecher umschalten')).toBe('Auch für „Abwesend-Status umschalten“F8')
  await act(async () => {
    writeSetting('brondal.whisperLists', [{ ...createEmptyWhisperList('Freunde'), hotkey: 'f8' }])
  })
  expect(boundTo('Lautsprecher umschalten')).toBe('Auch für „Freunde“F8')
  await click('Push-to-Talk-Taste')
  await click('Auf Standard zurücksetzen')
  await press('F7')
  const answer = (isMeant: boolean) => act(async () => settleConfirmation(pendingConfirmation()!.id, isMeant))
  await answer(false)
  expect(boundTo('Abwesend-Status umschalten')).toContain('F8')
  await click('Auf Standard zurücksetzen')
  await answer(true)
  expect(['Lautsprecher umschalten', 'Push-to-Talk-Taste'].map(boundTo)).toEqual(['K', 'Leertaste'])
})

test('Ctrl alone is a key as well', async () => {
  connectBridge()
  localStorage.setItem('brondal.hotkeys', '{"toggleMute":"ctrlleft","ptt":"ctrlright"}')
  const page = await draw(<KeymapSettings />)
  const rows = ['Mikrofon umschalten', 'Push-to-Talk-Taste'].map(
    (name) => [...page.querySelectorAll('button')].find(({ textContent }) => textContent.startsWith(name))!,
  )
  const keys = () => rows.map((row) => row!.querySelector('.hotkey')!.textContent)
  expect(keys()).toEqual(['Strg Links', 'Strg Rechts'])
  await fire(rows[0]!, new MouseEvent('click', { bubbles: true }))
  const alt = { key: 'Alt', code: 'AltLeft' }
  await fire(window, new KeyboardEvent('keydown', { ...alt, altKey: true }), new KeyboardEvent('keyup', alt))
  expect(keys()).toEqual(['Alt Links', 'Strg Rechts'])
})

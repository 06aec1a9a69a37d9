// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import { addMessagePreset } from '../message-presets/message-presets.ts'
import { useClientStore } from '../store/client-store.ts'
import { draw, fire, type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { AwayButton } from './AwayButton.tsx'

const setAway = vi.fn(async () => {})
const click = (element: Element) => fire(element, new MouseEvent('click', { bubbles: true, detail: 1 }))

async function choose(page: HTMLElement, label: string) {
  await click(page.querySelector('[aria-haspopup=menu]')!)
  const entries = [...page.querySelectorAll('[role=menuitem]')]
  await click(entries.find(({ textContent }) => textContent === label)!)
}

beforeEach(() => {
  localStorage.clear()
  vi.clearAllMocks()
  resetStore({ setAway })
})

test('being away reaches the shown server or all of them, with and without a message', async () => {
  for (let count = 1; count <= 10; count++) addMessagePreset('away', `Pause ${count}`)
  const page = await draw(<AwayButton connected />)
  await click(page.querySelector('button')!)
  expect(setAway).toHaveBeenLastCalledWith(true)
  await choose(page, 'Auf allen Servern abwesend setzen')
  expect(setAway).toHaveBeenLastCalledWith(true, { all: true })
  await choose(page, 'Pause 8')
  expect(setAway).toHaveBeenLastCalledWith('Pause 8')

  await choose(page, 'Abwesenheitsnachricht für alle Server setzen')
  const dialog = page.querySelector('dialog')!
  await click(
    [...dialog.querySelectorAll('button')].find(({ textContent }) => textContent?.includes('Pause 9'))!,
  )
  await type(dialog.querySelector('input')!, `${dialog.querySelector('input')!.value} am See `)
  await fire(dialog.querySelector('form')!, new SubmitEvent('submit', { bubbles: true, cancelable: true }))
  expect(setAway).toHaveBeenLastCalledWith('Pause 9 am See', { all: true })
  expect(page.querySelector('dialog')).toBeNull()
})

test('Escape closes the menu and gives the keyboard back', async () => {
  const page = await draw(<AwayButton connected />)
  const [button, arrow] = page.querySelectorAll('button')
  button!.focus()
  await click(arrow!)
  await fire(document.activeElement!, new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  expect(page.querySelector('[role=menu]')).toBeNull()
  expect(document.activeElement).toBe(button)
})

test('who is away with a message comes back with one click', async () => {
  useClientStore.setState({ away: 'Kochen' })
  const page = await draw(<AwayButton connected />)
  const [button] = page.querySelectorAll('button')
  expect(button!.title).toBe('Online gehen')
  await click(button!)
  expect(setAway).toHaveBeenCalledWith(false)
})

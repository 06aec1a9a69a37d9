// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import type { AppMenu } from '../menus/menu.ts'
import { draw, fire } from '../testing/draw.tsx'
import { AppMenuBar } from './AppMenuBar.tsx'

const connect = vi.fn()
const inNewTab = vi.fn()
const openContextMenu = vi.fn()
const play = vi.fn()

const menus: AppMenu[] = [
  {
    id: 'connections',
    label: 'Verbindungen',
    groups: [
      [
        { id: 'connect', label: 'Verbinden', onClick: connect },
        { id: 'disconnect', label: 'Trennen', disabled: true, onClick: connect },
      ],
      [{ id: 'quit', label: 'Beenden' }],
    ],
  },
  {
    id: 'bookmarks',
    label: 'Favoriten',
    groups: [[{ id: 'home', label: 'Zuhause', onMiddleClick: inNewTab, onContextMenu: openContextMenu }]],
  },
  {
    id: 'self',
    label: 'Selbst',
    groups: [
      [{ id: 'sounds', label: 'Sounds', children: [[{ id: 'bell', label: 'Glocke', onClick: play }]] }],
    ],
  },
]

let page: HTMLElement
const bar = () => page.querySelector<HTMLElement>('[role=menubar]')!
const trigger = (label: string) =>
  [...bar().querySelectorAll<HTMLElement>('[data-menu]')].find(({ textContent }) => textContent === label)!
const entry = (label: string) =>
  [...bar().querySelectorAll<HTMLElement>('[role=menu] button')].find(
    ({ textContent }) => textContent === label,
  )!
const openLists = () =>
  [...page.querySelectorAll('[role=menu]')].map((list) => list.getAttribute('aria-label'))
const focused = () => document.activeElement?.textContent
const mouse = (type: string, options: MouseEventInit = {}) =>
  new MouseEvent(type, { bubbles: true, cancelable: true, detail: 1, ...options })

/** As people press keys: wherever the focus is. */
async function press(...keys: string[]) {
  for (const key of keys) {
    const options = { key, bubbles: true, cancelable: true, altKey: key === 'Alt' }
    await fire(document.activeElement!, new KeyboardEvent('keydown', options))
    if (key === 'Enter') await fire(document.activeElement!, mouse('click', { detail: 0 }))
    await fire(document.activeElement!, new KeyboardEvent('keyup', options))
  }
}

beforeEach(async () => {
  vi.clearAllMocks()
  page = await draw(
    <>
      <AppMenuBar menus={menus} />
      <input />
    </>,
  )
  page.querySelector('input')!.focus()
})

test('the mouse opens, changes and closes menus, and the focus returns to where it was', async () => {
  await fire(trigger('Verbindungen'), mouse('mousedown'), mouse('click'))
  expect(openLists()).toEqual(['Verbindungen'])
  await fire(trigger('Favoriten'), mouse('pointerover'))
  expect(openLists()).toEqual(['Favoriten'])
  await fire(trigger('Favoriten'), mouse('mousedown'), mouse('click'))
  expect(openLists()).toEqual([])

  await fire(trigger('Verbindungen'), mouse('mousedown'), mouse('click'))
  await fire(document.body, mouse('mousedown'))
  expect(openLists()).toEqual([])
  expect(document.activeElement).toBe(page.querySelector('input'))

  await fire(trigger('Verbindungen'), mouse('mousedown'), mouse('click'))
  // People have gone to another window.
  await fire(window, new Event('blur'))
  expect(openLists()).toEqual([])
})

test('an entry acts by the button that was pressed', async () => {
  await fire(trigger('Favoriten'), mouse('mousedown'))
  await fire(entry('Zuhause'), mouse('contextmenu', { clientX: 7, clientY: 9 }))
  expect(openContextMenu).toHaveBeenCalledWith(7, 9)
  expect(openLists()).toEqual(['Favoriten'])
  await fire(entry('Zuhause'), mouse('auxclick', { button: 1 }))
  expect(inNewTab).toHaveBeenCalledOnce()
  expect(openLists()).toEqual([])

  await fire(trigger('Verbindungen'), mouse('mousedown'))
  await fire(entry('Trennen'), mouse('click'))
  expect(connect).not.toHaveBeenCalled()
  await fire(entry('Verbinden'), mouse('click'))
  expect(connect).toHaveBeenCalledOnce()
})

test('every entry can be reached by keys', async () => {
  await press('Alt')
  expect(focused()).toBe('Verbindungen')
  await press('ArrowDown')
  expect(focused()).toBe('Verbinden')
  await press('ArrowDown')
  expect(focused()).toBe('Beenden')
  await press('v')
  expect(focused()).toBe('Verbinden')
  await press('ArrowLeft')
  expect([openLists(), focused()]).toEqual([['Selbst'], 'Sounds'])
  await press('ArrowRight')
  expect([openLists(), focused()]).toEqual([['Selbst', 'Sounds'], 'Glocke'])
  await press('Escape')
  expect([openLists(), focused()]).toEqual([['Selbst'], 'Sounds'])
  await press('ArrowRight', 'Enter')
  expect(play).toHaveBeenCalledOnce()
  expect([openLists(), document.activeElement]).toEqual([[], page.querySelector('input')])

  await press('Alt', 'f')
  expect([openLists(), focused()]).toEqual([['Favoriten'], 'Zuhause'])
  await press('Escape')
  expect(document.activeElement).toBe(page.querySelector('input'))

  // Where people read from right to left, the next menu stands on the left.
  page.querySelector<HTMLElement>('[role="menubar"]')!.style.direction = 'rtl'
  await press('Alt', 'ArrowLeft')
  expect(focused()).toBe('Favoriten')
})

test('Alt with a click, as when people select several clients, is not meant for the menus', async () => {
  const field = document.activeElement!
  const alt = { key: 'Alt', altKey: true, bubbles: true }
  await fire(field, new KeyboardEvent('keydown', alt), mouse('mousedown'), new KeyboardEvent('keyup', alt))
  expect(document.activeElement).toBe(field)
})

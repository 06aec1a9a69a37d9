import type { KeyInput, Page } from 'puppeteer-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { BrowserWindow } from '../browser-window.ts'
import { openTestPage } from '../testing/test-page.ts'
import { Menu } from './menu.ts'

let page: Page
let window: BrowserWindow
let close: () => Promise<void>
beforeAll(async () => {
  ;({ page, window, close } = await openTestPage())
})
afterAll(() => close())

beforeEach(async () => {
  await page.setContent('<input value="some text"><button style="position: fixed; right: 0">Outside</button>')
})

const menu = Menu.buildFromTemplate([
  { id: 'copy', label: 'Copy\tCtrl+C' },
  { id: 'paste', label: 'Paste', enabled: false },
  { type: 'separator' },
  {
    label: 'Channel',
    submenu: [
      { id: 'join', label: 'Join' },
      { id: 'edit', label: 'Edit' },
    ],
  },
  { id: 'ban', label: 'Ban' },
  { id: 'block', label: 'Block', type: 'checkbox', checked: true },
])

/** The chosen id, once the menu can be seen. */
async function popup() {
  const chosen = menu.popup({ window, x: 20, y: 40 }).then((item) => item?.id)
  await page.waitForSelector('aria/Copy')
  return { chosen }
}

test.each<{ keys: KeyInput[]; chosen: string | undefined }>([
  { keys: ['ArrowDown', 'ArrowDown', 'ArrowRight', 'ArrowDown', 'Enter'], chosen: 'edit' },
  { keys: ['ArrowUp', 'ArrowDown', 'Enter'], chosen: 'copy' },
  { keys: ['End', 'ArrowUp', 'Space'], chosen: 'ban' },
  { keys: ['b', 'b', 'Enter'], chosen: 'block' },
  { keys: ['b', 'l', 'Enter'], chosen: 'block' },
  { keys: ['c', 'h', 'Enter', 'Escape', 'ArrowDown', 'Enter'], chosen: 'ban' },
  { keys: ['Home', 'Escape'], chosen: undefined },
])('the keys $keys choose $chosen', async ({ keys, chosen }) => {
  const popped = await popup()
  for (const key of keys) await page.keyboard.press(key)
  expect(await popped.chosen).toBe(chosen)
})

test('the mouse chooses from a submenu, and nothing that is disabled', async () => {
  const { chosen } = await popup()
  await page.locator('aria/Paste').click()
  await page.locator('aria/Channel').hover()
  await page.locator('aria/Edit').click()
  expect(await chosen).toBe('edit')
})

test('submenus open to the left where people read that way', async () => {
  await page.setContent('<html dir="rtl">')
  const chosen = menu.popup({ window, x: 600, y: 40 }).then((item) => item?.id)
  const owner = await page.waitForSelector('aria/Channel')
  await page.keyboard.press('End')
  for (const key of ['ArrowUp', 'ArrowUp', 'ArrowLeft'] as const) await page.keyboard.press(key)
  const submenu = await page.waitForSelector('aria/Edit')
  expect((await submenu!.boundingBox())!.x).toBeLessThan((await owner!.boundingBox())!.x)
  for (const key of ['ArrowRight', 'ArrowDown', 'Enter'] as const) await page.keyboard.press(key)
  expect(await chosen).toBe('ban')
})

test('the page notices nothing of the menu', async () => {
  await page.focus('input')
  await page.evaluate(`
    events = []
    const note = (event) => events.push(event.type)
    for (const type of ['blur', 'focus']) document.addEventListener(type, note, true)
    for (const type of ['keydown', 'pointerdown', 'mouseup', 'click']) document.addEventListener(type, note)
    document.querySelector('input').setSelectionRange(2, 6)
  `)
  const dismissed = await popup()
  await page.mouse.click(790, 10)
  expect(await dismissed.chosen).toBeUndefined()
  const used = await popup()
  await page.keyboard.press('ArrowDown')
  await page.locator('aria/Ban').click()
  expect(await used.chosen).toBe('ban')

  expect(await page.evaluate('events')).toEqual([])
  const field = 'document.querySelector("input:focus")'
  expect(await page.evaluate(`[${field}.selectionStart, ${field}.selectionEnd]`)).toEqual([2, 6])
})

test.each([
  {
    when: 'the window loses the focus',
    happens: () => page.evaluate('dispatchEvent(new Event("blur"))'),
  },
  { when: 'the window changes its size', happens: () => page.setViewport({ width: 500, height: 400 }) },
  { when: 'the page is left', happens: () => page.reload() },
  {
    when: 'another menu opens',
    happens: async () => {
      const other = Menu.buildFromTemplate([{ label: 'Other' }]).popup({ window, x: 20, y: 40 })
      await page.waitForSelector('aria/Other')
      await page.keyboard.press('Escape')
      await other
    },
  },
])('the menu closes when $when', async ({ happens }) => {
  const { chosen } = await popup()
  await happens()
  expect(await chosen).toBeUndefined()
})

test('a menu stays when the page only now hears of the size that it has', async () => {
  const { chosen } = await popup()
  await page.evaluate('dispatchEvent(new Event("resize"))')
  await page.locator('aria/Ban').click()
  expect(await chosen).toBe('ban')
})

test('a menu has the colours of the pages that are made for it, and no others', async () => {
  const colour = async () => {
    const { chosen } = await popup()
    const entry = await page.waitForSelector('aria/Ban')
    const shown = await entry!.evaluate(
      ({ ownerDocument, parentElement: menu }) =>
        ownerDocument.defaultView!.getComputedStyle(menu!).backgroundColor,
    )
    await page.keyboard.press('Escape')
    await chosen
    return shown
  }
  await page.addStyleTag({ content: ':root { --bg-menu: rgb(1, 2, 3) }' })
  expect(await colour()).not.toBe('rgb(1, 2, 3)')
  await page.addStyleTag({ content: ':root { --shell-look: page }' })
  expect(await colour()).toBe('rgb(1, 2, 3)')
})

/*
 * Checks which entries a context menu shows and where their icons come from. The real template and
 * menu code runs, with only the popup and the resources path replaced. The fake popup stores the
 * built items in a shared variable and chooses the first one, so a test calls show and then looks
 * at both the answer and the items.
 */
import { join } from 'node:path'
import type { ContextMenuItem } from '@brondal/shared/context-menu/records.ts'
import type { ServerIconResolution } from '@brondal/shared/server-icons/records.ts'
import { app, type BrowserWindow, Menu, type MenuItem } from '@brondal/shell/index.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { showContextMenu } from './context-menu.ts'

let shown: MenuItem[] = []

beforeEach(() => {
  // Leads to the resources folder of the repository, so the icons are cut from the sheet itself.
  vi.spyOn(app, 'getResourcesPath').mockReturnValue(join(import.meta.dirname, '../../../../resources'))
  // A plain function, because an arrow function would not receive the menu as its this.
  vi.spyOn(Menu.prototype, 'popup').mockImplementation(async function (this: Menu) {
    shown = this.items
    return this.items[0]
  })
})
afterEach(() => vi.restoreAllMocks())

/**
 * The async wrapper turns an answer that throws into a rejected promise, as a failed request would
 * be. Without an answer, no resolver is passed at all.
 */
const show = (items: ContextMenuItem[], answer?: () => ServerIconResolution) =>
  showContextMenu({} as BrowserWindow, { x: 1, y: 2, items }, answer && (async () => answer()))

const photo = 'data:image/png;base64,iVBORw0KGgo='
const onServer = { iconId: -7, serverUniqueId: 'home' }
/**
 * Turns an image address back into its SVG text, or into empty text when the entry has no icon.
 */
const drawing = (image = '') => Buffer.from(image.split(',')[1] ?? '', 'base64').toString()

// The first entry has no label and drops out, so the fake choice falls on "a". Its empty submenu
// leaves it an ordinary entry that keeps its id.
test('entries without a label are left out, and a menu below keeps its own', async () => {
  const below: ContextMenuItem[] = [{ id: 'b', label: 'Below' }, { id: 'no label' }]
  const chosen = await show([
    { id: 'nothing' },
    { id: 'a', label: 'First', submenu: [] },
    { type: 'separator' },
    { id: 'own', label: 'More', submenu: below },
  ])
  expect(chosen).toBe('a')
  expect(shown).toMatchObject([{ label: 'First' }, { type: 'separator' }, { label: 'More', type: 'submenu' }])
  expect(shown[2]!.submenu?.items).toMatchObject([{ id: 'b', label: 'Below' }])
})

// A picture from the page wins over a named icon. An address that is no image data gives no icon,
// and neither does a request that fails.
test.each<{ when: string; item: ContextMenuItem; answer?: () => ServerIconResolution; icon: string }>([
  { when: 'the page sends one', item: { iconDataUrl: photo, icon: 'client-add' }, icon: photo },
  { when: 'the page names one elsewhere', item: { iconDataUrl: 'https://example.org/a.png' }, icon: '' },
  {
    when: 'the server has it',
    item: onServer,
    answer: () => ({ status: 'loaded', url: photo }),
    icon: photo,
  },
  {
    when: 'the server does not answer',
    item: { ...onServer, icon: '' },
    answer: () => {
      throw new Error('gone')
    },
    icon: '',
  },
])('the icon when $when', async ({ item, answer, icon }) => {
  await show([{ label: 'Entry', ...item }], answer)
  expect(shown[0]?.icon ?? '').toBe(icon)
})

test('our own icons are cut out of the sheet', async () => {
  await show([
    { label: 'a', icon: 'client-add' },
    { label: 'b', iconId: 300, serverUniqueId: 'home' },
    { label: 'c', ...onServer, icon: 'client-add' },
    { label: 'd', icon: 'client-none' },
  ])
  // Entry b has an id with a local drawing and needs no server. Entry c would need one, but has no
  // resolver here, and falls back to its named icon, so it equals a. The sheet has nothing for d.
  const [add, group, instead, none] = shown.map(({ icon }) => drawing(icon))
  expect(add).toMatch(/^<svg xmlns[^>]*viewBox="0 0 16 16"><path [^>]*\/><\/svg>$/)
  expect(group).toMatch(/<path/)
  expect([instead, none]).toEqual([add, ''])
  expect(group).not.toBe(add)
})

import { setTimeout as delay } from 'node:timers/promises'
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { describeTreeChange } from '@brondal/shared/channel-tree/tree-event.ts'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { openBuiltPage } from '../testing/built-page.ts'

const person = (id: number, channel: number, flags: string[] = []): TreeNode => ({
  id: `u-${id}`,
  type: 'user',
  name: `Person ${id}`,
  parentId: `ch-${channel}`,
  flags,
  meta: { clid: id, uid: `${id}=`, nickname: `Person ${id}` },
})
/** Three people are in the first of 500 channels, and somebody alone in each of the others. */
const channels = Array.from({ length: 500 }, (_, at): TreeNode => {
  const id = at + 1
  const children = id === 1 ? [person(1, 1, ['self']), person(1001, 1), person(1002, 1)] : [person(id, id)]
  return { id: `ch-${id}`, type: 'channel', name: `Channel ${id}`, parentId: 'server-root', children }
})
const server: TreeNode = {
  id: 'server-root',
  type: 'server',
  name: 'Home',
  parentId: null,
  children: channels,
}
const tab = { id: 'home', label: 'Home', address: 'home.example', state: 'connected' }

let window: Awaited<ReturnType<typeof openBuiltPage>>
beforeAll(async () => {
  window = await openBuiltPage('channel-tree', {
    'connection.listTabs': { activeConnectionId: tab.id, connections: [tab] },
    'connection.getState': 'connected',
    'connection.getTree': [server],
    'connection.getServerInfo': null,
    'connection.getChannelInfo': null,
    'connection.refreshChannelInfo': null,
    'connection.getUserInfo': null,
    'connection.refreshUserInfo': null,
    'connection.selectNode': null,
    'connection.joinChannel': null,
    'connection.moveClient': null,
    'connection.moveClients': null,
    'connection.moveChannels': null,
    'connection.setOwnNickname': null,
    'contextMenu.show': null,
  })
  await window.page.waitForSelector('[role="treeitem"]')
})
afterAll(() => window.close())
beforeEach(() =>
  window.page.$eval('[role="tree"]', ({ parentElement }) => {
    parentElement!.scrollTop = 0
    globalThis.window.mainProcess.asked.length = 0
  }),
)

/** A place in a row, by its height from 0 to 1. */
async function placeIn(nodeId: string, height = 0.5) {
  const { page } = window
  const row = await page.waitForSelector(`#tree-${nodeId}`)
  const { x, y, height: whole } = (await row!.boundingBox())!
  return [x + 70, y + whole * height] as const
}
async function click(nodeId: string, times = 1) {
  await window.page.mouse.click(...(await placeIn(nodeId)), { count: times })
}
async function drag(nodeId: string, ontoId: string, height?: number) {
  const { mouse } = window.page
  await mouse.move(...(await placeIn(nodeId)))
  await mouse.down()
  await mouse.move(...(await placeIn(ontoId, height)), { steps: 3 })
  await mouse.up()
}
async function press(...keys: Parameters<typeof window.page.keyboard.press>[0][]) {
  for (const key of keys) await window.page.keyboard.press(key)
}
/** Where the keyboard is, as screen readers are told. */
const activeRow = () =>
  window.page.$eval('[role="tree"]', (element) => {
    const row = document.getElementById(element.getAttribute('aria-activedescendant')!)!
    const { top, bottom } = row.getBoundingClientRect()
    return { name: row.textContent, isInView: top >= 0 && bottom <= innerHeight }
  })
const selected = () =>
  window.page.$$eval('[aria-selected="true"]', (rows) => rows.map(({ textContent }) => textContent))

test('of a thousand rows only a few are in the page, and keys reach all of them', async () => {
  const { page } = window
  await click('ch-1')
  await press('End')
  expect(await activeRow()).toEqual({ name: 'Person 500', isInView: true })
  await press('ArrowLeft', 'ArrowLeft', 'ArrowUp')
  expect(await activeRow()).toEqual({ name: 'Person 499', isInView: true })
  await press('Space')
  expect(await selected(), 'the key to talk chooses nobody').toEqual([])
  await page.evaluate(() => globalThis.window.mainProcess.emit('voice.stateChanged', { pushToTalk: false }))
  await press('Space')
  expect(await selected()).toEqual(['Person 499'])
  expect(await page.$$eval('[role="treeitem"]', (rows) => rows.length)).toBeLessThan(80)

  await page.mouse.wheel({ deltaY: -1_000_000 })
  await page.waitForSelector('#tree-server-root')
  await press('ArrowUp', 'Enter')
  expect(await activeRow()).toEqual({ name: 'Channel 499', isInView: true })
  expect(await window.asked('connection.joinChannel')).toEqual([{ channelId: 'ch-499' }])
})

test('a second click on oneself renames, and Escape does not', async () => {
  const { page } = window
  await click('u-1')
  await click('u-1')
  await page.keyboard.type('Nobody')
  await press('Escape', 'F2')
  await page.keyboard.type('  Ada  ')
  await press('Enter')
  await click('u-1')
  // Beside the field: it ends the renaming, and is no third click.
  await page.mouse.click(800, (await placeIn('u-1'))[1])
  expect(await page.$('input')).toBeNull()
  expect(await window.asked('connection.setOwnNickname')).toEqual([{ nickname: 'Ada' }])
})

test('two clicks enter a channel only when both have hit it', async () => {
  // Whatever was clicked before is forgotten by then.
  await delay(450)
  await click('ch-2', 2)
  const [below, furtherBelow] = [await placeIn('ch-3'), await placeIn('ch-4')]
  await window.page.mouse.click(...below)
  await window.page.mouse.click(...furtherBelow, { count: 2 })
  expect(await window.asked('connection.joinChannel')).toEqual([{ channelId: 'ch-2' }])
})

test.each([
  { what: 'u-1001', onto: 'ch-3', moves: { clientId: 1001, channelId: 'ch-3' } },
  { what: 'u-1001', onto: 'u-2', moves: { clientId: 1001, channelId: 'ch-2' } },
  { what: 'u-1001', onto: 'u-1', moves: undefined },
  { what: 'u-1001', onto: 'server-root', moves: undefined },
])('$what dropped on $onto moves $moves', async ({ what, onto, moves }) => {
  await drag(what, onto)
  expect((await window.asked('connection.moveClient'))[0]).toEqual(moves)
})

test.each([
  { at: 0.1, onto: 'ch-2', mode: 'before' },
  { at: 0.5, onto: 'ch-2', mode: 'child' },
  { at: 0.9, onto: 'ch-2', mode: 'after' },
  { at: 0.5, onto: 'u-2', mode: undefined },
  { at: 0.1, onto: 'ch-4', mode: undefined },
])('a channel dropped on $onto at $at of its height goes there as $mode', async ({ at, onto, mode }) => {
  await drag('ch-4', onto, at)
  const moves = mode && [{ channelIds: ['ch-4'], targetChannelId: onto, mode }]
  expect(await window.asked('connection.moveChannels')).toEqual(moves ?? [])
})

test('people in a band move together, to a channel that was out of sight', async () => {
  const { page } = window
  await page.keyboard.down('Alt')
  await drag('u-1001', 'u-2')
  await page.keyboard.up('Alt')
  expect(await selected()).toEqual(['Person 1001', 'Person 1002', 'Person 2'])

  await page.mouse.move(...(await placeIn('u-1002')))
  await page.mouse.down()
  await page.mouse.move(...(await placeIn('ch-2')), { steps: 3 })
  // What is dragged stays in the page, however far the list goes.
  await page.$eval('[role="tree"]', ({ parentElement }) => parentElement!.scrollBy(0, 800))
  await page.mouse.move(...(await placeIn('ch-20')), { steps: 3 })
  await page.mouse.up()
  expect(await window.asked('connection.moveClients')).toEqual([
    { clientIds: [1001, 1002, 2], channelId: 'ch-20' },
  ])
})

test('the first click after a band counts', async () => {
  const { keyboard } = window.page
  await keyboard.down('Alt')
  await drag('u-1001', 'u-1002')
  await keyboard.up('Alt')
  expect(await selected()).toEqual(['Person 1001', 'Person 1002'])
  await click('ch-2')
  expect(await selected()).toEqual(['Channel 2'])
})

/**
 * Puts these people into the first channel, and answers where a row stood before and where it stands now. With
 * `isAimedAt`, the mouse has just moved there.
 */
async function topsOf(row: string, people: number[], isAimedAt: boolean) {
  const first = { ...channels[0]!, children: people.map((id) => person(id, 1)) }
  const tree = [{ ...server, children: [first, ...channels.slice(1)] }]
  await window.page.waitForSelector(`#tree-${row}`)
  return window.page.evaluate(
    async (change, row, isAimedAt) => {
      const element = document.getElementById(`tree-${row}`)!
      const before = element.getBoundingClientRect().top
      const aim = new PointerEvent('pointermove', { clientY: before + 5, bubbles: true })
      if (isAimedAt) element.dispatchEvent(aim)
      globalThis.window.mainProcess.emit('connection.treeChanged', change)
      await new Promise(requestAnimationFrame)
      return [before, element.getBoundingClientRect().top].map(Math.round)
    },
    describeTreeChange(new Map(), 'home', tree),
    row,
    isAimedAt,
  )
}
const scrollTo = (top: number) =>
  window.page.$eval('[role="tree"]', ({ parentElement }, top) => parentElement!.scrollTo(0, top), top)

test.each([
  { where: 'at the top', row: 'u-4', scrolled: 0 },
  { where: 'further down', row: 'u-40', scrolled: 1500 },
  { where: 'at the end', row: 'u-499', scrolled: 90_000 },
])('a row $where stays under the mouse while people come and go', async ({ row, scrolled }) => {
  await scrollTo(scrolled)
  await topsOf(row, [1], false)
  for (const people of [[1, 1001, 1002, 1003], [1, 1001], [1]]) {
    const [before, after] = await topsOf(row, people, true)
    expect(after).toBe(before)
  }
})

test('once the mouse has left, the top is in view again, and rows further down stay', async () => {
  await scrollTo(0)
  const [top] = await topsOf('server-root', [1], false)
  await topsOf('ch-3', [1, 1001, 1002, 1003, 1004, 1005], true)
  await window.page.$eval('[role="tree"]', ({ parentElement }) =>
    parentElement!.dispatchEvent(new PointerEvent('pointerleave')),
  )
  const [first, stillFirst] = await topsOf('server-root', [1], false)
  expect([first, stillFirst]).toEqual([top, top])
  await scrollTo(1500)
  const [seen, stillSeen] = await topsOf('ch-40', [1, 1001], false)
  expect(stillSeen).toBe(seen)
})

test('a band takes nobody else when people come above it', async () => {
  const { keyboard, mouse } = window.page
  await topsOf('ch-2', [1, 1001, 1002], false)
  await keyboard.down('Alt')
  await mouse.move(...(await placeIn('u-1002')))
  await mouse.down()
  await mouse.move(...(await placeIn('ch-2')), { steps: 3 })
  await topsOf('ch-2', [1, 1003, 1001, 1002], false)
  await mouse.move(...(await placeIn('u-2')), { steps: 3 })
  await mouse.up()
  await keyboard.up('Alt')
  expect(await selected()).toEqual(['Person 1002', 'Person 2'])
})

test('the menu of a row opens by keyboard, once', async () => {
  await click('ch-2')
  await press('ContextMenu')
  const [menu, ...others] = (await window.asked('contextMenu.show')) as { items: { id?: string }[] }[]
  expect(menu!.items[0]!.id).toBe('channel.join')
  expect(others).toEqual([])
})

test('the names of channels can be read in any depth', async () => {
  const { page } = window
  const deepTree = Array.from({ length: 90 }).reduceRight<TreeNode[]>(
    (below, _, at) => [{ ...channels[at]!, name: `Level ${at}`, children: below }],
    [],
  )
  await page.evaluate((change) => globalThis.window.mainProcess.emit('connection.treeChanged', change), {
    ...describeTreeChange(new Map(), 'home', deepTree),
  })
  await page.waitForSelector('::-p-text(Level 0)')
  await page.$eval('[role="tree"]', ({ parentElement }) => parentElement!.scrollTo(0, 90_000))
  const deepest = await page.waitForSelector('::-p-text(Level 89)', { visible: true })
  const { x, width } = (await deepest!.boundingBox())!
  expect(x + width).toBeLessThan(900)
})

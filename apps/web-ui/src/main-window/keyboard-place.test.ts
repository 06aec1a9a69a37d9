import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { describeTreeChange } from '@brondal/shared/channel-tree/tree-event.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openBuiltPage } from '../testing/built-page.ts'

/** Ada's server while she is in the channel with this id. */
const serverWith = (channelId: number): TreeNode[] => [
  {
    ...{ id: 'server-root', type: 'server', name: 'Home', parentId: null },
    children: [1, 2].map((id) => ({
      ...{ id: `ch-${id}`, type: 'channel', name: `Channel ${id}`, parentId: 'server-root' },
      flags: ['password'],
      children: id === channelId ? [{ ...ada, parentId: `ch-${id}` }] : [],
    })),
  },
]
const ada: TreeNode = {
  ...{ id: 'u-1', type: 'user', name: 'Ada', parentId: null },
  flags: ['self'],
  meta: { clid: 1, uid: 'ada=', nickname: 'Ada' },
}
const tab = { id: 'home', label: 'Home', address: 'home.example', state: 'connected' }
const answers = {
  'connection.listTabs': { activeConnectionId: tab.id, connections: [tab] },
  'connection.getState': 'connected',
  'connection.getTree': serverWith(1),
  'connection.getServerInfo': null,
  'connection.selectNode': null,
  'connection.joinChannel': null,
  'connection.setOwnNickname': null,
  'chat.getMessages': [],
  'app.focusMainWindow': null,
} as const

type Window = Awaited<ReturnType<typeof openBuiltPage>>
let main: Window
let treeWindow: Window
/** The channel that Ada is in, as the main window shows it. */
let ownChannel = 1

beforeAll(async () => {
  ;[main, treeWindow] = await Promise.all([
    openBuiltPage('', answers),
    openBuiltPage('channel-tree', answers),
  ])
  await Promise.all([main, treeWindow].map(({ page }) => page.waitForSelector('#tree-u-1')))
})
afterAll(() => Promise.all([main, treeWindow].map((window) => window?.close())))

async function moveTo(channelId: number, { page }: Window) {
  await page.evaluate(
    (change) => window.mainProcess.emit('connection.treeChanged', change),
    describeTreeChange(new Map(), tab.id, serverWith(channelId)),
  )
  await page.waitForSelector(`#tree-ch-${channelId} + #tree-u-1`)
}
/** Ada gets into the other channel, whoever has brought her there. */
async function changeChannel() {
  ownChannel = 3 - ownChannel
  await moveTo(ownChannel, main)
}
const clickRow = async (id: string, count = 1) => main.page.locator(`#tree-${id}`).click({ count })
const changeState = (state: string) =>
  main.page.evaluate((change) => window.mainProcess.emit('connection.stateChanged', change), {
    ...{ connectionId: tab.id, state },
  })

test('what people type before its field is there goes into that, and is no hotkey', async () => {
  const { page } = main
  const typed = (field: string) => page.$eval(field, (element) => (element as HTMLInputElement).value)
  // The dialog still has to be loaded.
  await clickRow(`ch-${3 - ownChannel}`, 2)
  await page.keyboard.type('make')
  await soon(async () => expect(await typed('dialog input')).toBe('make'))
  await page.keyboard.press('Enter')
  await page.keyboard.type('am abend')
  await soon(async () => expect(await typed('textarea')).toBe('am abend'))
  await changeChannel()
  expect([await typed('textarea'), await main.asked('voice.setMuted')]).toEqual(['am abend', []])
  await page.$eval('textarea', (field) => field.select())
  await page.keyboard.press('Delete')
})

test.each([
  {
    way: 'by the keys of the tree',
    async enter() {
      await main.page.keyboard.press('ArrowDown')
      await changeChannel()
    },
  },
  {
    way: 'after a click on a button',
    async enter() {
      await main.page.focus('[role=toolbar] button')
      await changeChannel()
    },
  },
  {
    way: 'with a password',
    async enter() {
      await clickRow(`ch-${3 - ownChannel}`, 2)
      await main.page.waitForSelector('dialog input:focus')
      await main.page.keyboard.type('hunter2')
      await changeChannel()
      await main.page.keyboard.press('Enter')
      await main.page.waitForSelector('dialog', { hidden: true })
    },
  },
  {
    way: 'behind an open dialog, as after an update',
    async enter() {
      await main.page.click('[data-menu=help]')
      await main.page.locator('::-p-text(Über)').click()
      await main.page.waitForSelector('dialog :focus')
      await changeState('reconnecting')
      await changeState('connected')
      await changeChannel()
      await main.page.keyboard.press('Escape')
      await main.page.waitForSelector('dialog', { hidden: true })
    },
  },
  {
    way: 'while they write their name',
    async enter() {
      await clickRow('u-1')
      await clickRow('u-1')
      await main.page.waitForSelector('[role=tree] input:focus')
      // There and back: the chat of another channel would take no letters.
      for (let moves = 0; moves < 2; moves++) await changeChannel()
      await main.page.keyboard.type('Zoë')
      expect(await main.page.$eval('[role=tree] input', ({ value }) => value)).toBe('Zoë')
      await main.page.keyboard.press('Enter')
    },
  },
  {
    way: 'that they are in already',
    async enter() {
      await clickRow(`ch-${ownChannel}`, 2)
    },
  },
])('whoever gets into a channel $way writes there', async ({ enter }) => {
  // The whole server's chat is open, where people can write from any channel.
  await clickRow('server-root')
  await enter()
  await main.page.waitForSelector('textarea:focus')
  await main.page.keyboard.type('am abend')
  expect(await main.page.$eval('textarea', ({ value }) => value)).toBe('am abend')
  await main.page.$eval('textarea', (field) => field.select())
  for (const key of ['Delete', 'Tab'] as const) await main.page.keyboard.press(key)
})

test('from the tree in its own window, the keyboard goes to the main window with them', async () => {
  expect(await treeWindow.asked('app.focusMainWindow')).toEqual([])
  await treeWindow.page.bringToFront()
  await moveTo(2, treeWindow)
  await soon(async () => expect(await treeWindow.asked('app.focusMainWindow')).toHaveLength(1))
})

import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { soon } from '@brondal/shared/testing/soon.ts'
import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import type { Page } from 'puppeteer-core'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { launchApp, type RunningApp, startApp } from './app-driver.ts'

// Ada, Bert and their evening: each journey begins where the one before has ended.
const env = { LC_ALL: 'de_DE.UTF-8' }
const folder = mkdtempSync(join(tmpdir(), 'voice-server-'))
let server: VoiceServer
let apps: [RunningApp, RunningApp]
let ada: Page
let bert: Page

beforeAll(async () => {
  vi.spyOn(console, 'info').mockReturnValue()
  server = await startVoiceServer({ name: 'Zuhause', folder })
  // Ada is new.
  apps = await Promise.all([startApp({ env, folder: join(folder, 'ada') }), startApp({ env })])
  ada = apps[0].page
  bert = apps[1].page
})
afterAll(async () => {
  await Promise.all(apps.map((app) => app.close()))
  await server.close()
  rmSync(folder, { recursive: true })
})

beforeEach(({ onTestFailed }) => {
  onTestFailed(async () => {
    for (const app of apps) console.error(`${await app.shown()}\n\n${app.log()}`)
  })
})

const sees = (page: Page, text: string) => page.waitForSelector(`::-p-text(${text})`, { visible: true })

/** Clicks what screen readers call so. */
const click = (page: Page, name: string, options = {}) => page.locator(`::-p-aria(${name})`).click(options)

async function fill(page: Page, field: string, text: string) {
  await click(page, field, { count: 3 })
  await page.keyboard.type(text)
}

async function say(page: Page, text: string) {
  await page.locator('textarea').click()
  await page.keyboard.type(text)
  await page.keyboard.press('Enter')
}

async function drag(page: Page, name: string, onto: string) {
  const placeOf = async (row: string) => {
    const element = await page.waitForSelector(`::-p-aria(${row}[role="treeitem"])`)
    return element!.clickablePoint()
  }
  const [from, to] = [await placeOf(name), await placeOf(onto)]
  await page.mouse.move(from.x, from.y)
  await page.mouse.down()
  await page.mouse.move(to.x, to.y, { steps: 3 })
  await page.mouse.up()
}

/** Opens a conversation and waits until it consists of these lines. */
async function reads(page: Page, conversation: string, ...expected: string[]) {
  await click(page, `${conversation}[role="tab"]`)
  await soon(async () => {
    const lines = await page.$$eval('[role=log] time', (times) =>
      times.map((time) => time.parentElement!.textContent.replace(time.textContent, '').trim()),
    )
    expect(lines).toEqual(expected)
  })
}

/** Waits until exactly these people are in a channel of the tree. */
const seesIn = (page: Page, channel: string, ...people: string[]) =>
  soon(async () => {
    const rows = await page.$$eval('[role=treeitem]', (rows) =>
      rows.map((row) => ({ name: row.querySelector('.label')!.textContent, level: Number(row.ariaLevel) })),
    )
    const start = rows.findIndex(({ name }) => name === channel)
    const below = rows.slice(start + 1)
    const end = below.findIndex(({ level }) => level <= rows[start]!.level)
    expect(below.slice(0, end).map(({ name }) => name)).toEqual(people)
  })

test('a new one only needs the keyboard to get there, the other one a link', async () => {
  await sees(ada, 'Willkommen')
  await ada.keyboard.press('Enter')
  await sees(ada, 'Identität')
  await ada.keyboard.type('Ada')
  for (const next of ['Audiogeräte', 'Alles bereit']) {
    await ada.keyboard.press('Enter')
    await sees(ada, next)
  }
  await ada.keyboard.press('Enter')
  await ada.waitForSelector('dialog', { hidden: true })
  await ada.keyboard.press('Enter')
  const form = await apps[0].pageOf('connect')
  await form.waitForSelector('input:focus')
  await form.keyboard.type(`127.0.0.1:${server.port}`)
  await form.keyboard.press('Enter')
  await sees(ada, 'Verbunden als Ada')

  launchApp(apps[1].folder, [`ts3server://127.0.0.1?port=${server.port}&nickname=Bert`], env)
  await sees(bert, 'Verbunden als Bert')
  await seesIn(ada, 'Lobby', 'Ada', 'Bert')
})

test('two are in two channels, until one drags the other along', async () => {
  await click(bert, 'Kitchen table', { count: 2 })
  await seesIn(ada, 'Kitchen table', 'Bert')
  // The letters that he types now are no hotkeys.
  await bert.waitForSelector('textarea:focus')
  await drag(ada, 'Bert', 'Lobby')
  await seesIn(bert, 'Lobby', 'Ada', 'Bert')
})

test('they write to all, to their channel and to each other', async () => {
  await say(ada, 'An **alle**')
  await click(ada, 'Lobby')
  await ada.waitForSelector('::-p-aria(Lobby[role="tab"])')
  await say(ada, '<img src=x onerror=alert(1)> [url=javascript:alert(1)]Klick[/url]')
  // Whoever types at once writes to the one they have opened, and not to the whole channel.
  await click(ada, 'Bert', { count: 2 })
  await say(ada, 'Unter uns')

  await reads(bert, 'Ada', 'Ada: Unter uns')
  await reads(bert, 'Lobby', 'Ada: <img src=x onerror=alert(1)> Klick')
  expect(await bert.$('[role=log] :is(a, img)')).toBeNull()
  await click(bert, 'Zuhause[role="tab"]')
  await bert.waitForSelector('strong::-p-text(alle)')
})

test('the blank talks until people write', async () => {
  const voiceState = () => bert.evaluate(`brondal.invoke('voice.getState')`) as Promise<{ pttHeld: boolean }>
  async function talksWithBlank() {
    await bert.keyboard.down('Space')
    const { pttHeld } = await voiceState()
    await bert.keyboard.up('Space')
    // The microphone stays open a little longer than the key is held.
    await soon(async () => expect(await voiceState()).toMatchObject({ pttHeld: false }))
    return pttHeld
  }
  await bert.bringToFront()
  await bert.locator('textarea').click()
  expect(await talksWithBlank()).toBe(true)
  await bert.keyboard.type('Oh')
  expect(await talksWithBlank()).toBe(false)
  for (const _ of 'Oh ') await bert.keyboard.press('Backspace')
  expect(await talksWithBlank()).toBe(true)
})

test('another language reaches every open window', async () => {
  await click(ada, 'Zuhause[role="treeitem"]')
  await click(ada, 'Channelbaum in Extrafenster auslagern')
  const tree = await apps[0].pageOf('channel-tree')
  await sees(tree, 'Channelbaum')
  await ada.bringToFront()
  await ada.keyboard.down('Alt')
  await ada.keyboard.press('p')
  await ada.keyboard.up('Alt')
  const settings = await apps[0].pageOf('settings')
  await click(settings, 'Sprache')
  await click(settings, 'English (Standard / Fallback)')
  await Promise.all([sees(ada, 'Connected as Ada'), sees(tree, 'Channel tree'), sees(settings, 'Language')])
  // The main process has written this one.
  await sees(ada, 'No license')
  // The shell draws this one.
  await click(ada, 'Bookmarks')
  await click(ada, 'Manage bookmarks')
  await click(ada, 'Export')
  await ada.waitForSelector('::-p-aria(File name)')
  for (const _ of ['file', 'bookmarks']) await ada.keyboard.press('Escape')
  await ada.waitForSelector('dialog', { hidden: true })
})

test('people talk and fall silent by keys in the tree that has a window of its own', async () => {
  const tree = await apps[0].pageOf('channel-tree')
  const becomes = (state: object) =>
    soon(async () => expect(await ada.evaluate(`brondal.invoke('voice.getState')`)).toMatchObject(state))
  await tree.bringToFront()
  await click(tree, 'Zuhause[role="treeitem"]')
  await tree.keyboard.down('Space')
  await becomes({ pttHeld: true })
  await tree.keyboard.up('Space')
  await becomes({ pttHeld: false })
  await tree.keyboard.press('m')
  await becomes({ muted: true })
})

test('whoever is kicked reads why', async () => {
  const tree = await apps[0].pageOf('channel-tree')
  await click(tree, 'Bert', { button: 'right' })
  await click(tree, 'Moderation')
  await click(tree, 'Kick from server')
  // The main window asks.
  await fill(ada, 'Kick reason:', 'Zu laut')
  await ada.keyboard.press('Enter')

  await sees(bert, 'Vom Server gekickt')
  await sees(bert, 'Zu laut')
  await click(bert, 'OK')
  await sees(bert, 'Nicht verbunden')
})

test('a server that comes back finds its people and what they said', async () => {
  const { port } = server
  await server.close()
  await sees(ada, 'Server closed')
  await click(ada, 'OK')
  await sees(ada, 'Reconnecting…')
  server = await startVoiceServer({ name: 'Zuhause', folder, port })
  await sees(ada, 'Connected as Ada')
  await reads(ada, 'Bert', 'Ada: Unter uns')
})

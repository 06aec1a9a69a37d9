import { expect, test } from 'vitest'
import { defaultDetails } from '../channel-edit/form.ts'
import { openBuiltPage } from '../testing/built-page.ts'

const tab = { id: 'home', label: 'Home', address: 'home.example', state: 'connected' }
const description = { mode: 'server', channelId: 'ch-1', initialDescription: 'Old', showPreview: false }
const answers = {
  'connection.listTabs': { activeConnectionId: tab.id, connections: [tab] },
  'connection.getState': 'connected',
  'connection.getTree': [{ id: 'server-root', type: 'server', name: 'Home', parentId: null }],
  'connection.getServerInfo': null,
  'connection.getChannelEditDetails': defaultDetails('Lobby'),
  'connection.getEditableServerProperties': { virtualserver_name: 'Home', virtualserver_welcomemessage: '' },
  'chat.getMessages': [],
  'app.getChannelDescriptionState': description,
}

test.each([
  { what: 'a chat line', route: '', before: '' },
  { what: 'a description', route: 'channel-description?connectionId=home', before: 'Old' },
  { what: 'a channel', route: 'channel-edit?mode=edit&channelId=ch-1&connectionId=home', before: '' },
  { what: 'a server', route: 'server-edit?connectionId=home', before: '' },
])('a crash of the page leaves $what as people have begun it', async ({ route, before }) => {
  const { page, close } = await openBuiltPage(route, answers)
  const written = async () => (await page.waitForSelector('textarea'))!.evaluate(({ value }) => value)
  await page.locator('textarea').fill('Begun')
  const devTools = await page.createCDPSession()
  devTools.send('Page.crash').catch(() => {})
  await new Promise((resolve) => page.once('error', resolve))
  await page.reload()
  await page.waitForFunction("document.querySelector('textarea')?.value === 'Begun'")

  // Before that happens on purpose, people are asked.
  await page.reload()
  expect(await written()).toBe(before)
  await close()
})

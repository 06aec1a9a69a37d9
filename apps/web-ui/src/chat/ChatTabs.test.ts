import { expect, test } from 'vitest'
import { openBuiltPage } from '../testing/built-page.ts'

test('whatever name somebody takes, the chats beside theirs stay where people aim at them', async () => {
  const connections = [{ id: 'home', label: 'Home', address: 'home.example', state: 'connected' }]
  const { page, close } = await openBuiltPage('', {
    'connection.listTabs': { activeConnectionId: 'home', connections },
    'connection.getState': 'connected',
    'connection.getTree': [{ id: 'server-root', type: 'server', name: 'Home', parentId: null }],
    'connection.getServerInfo': null,
    'chat.getMessages': [],
  })
  const write = async (uid: string, author: string) => {
    const message = { connectionId: 'home', id: author, channelId: `pm-uid-${uid}`, targetMode: 1, author }
    const line = { ...message, authorUid: uid, text: 'hi', timestamp: Date.now() }
    await page.evaluate((line) => window.mainProcess.emit('chat.messageAdded', line), line)
    await page.waitForSelector(`[role=tab][title="${author}"]`)
    return page.$$eval('.chat-tab', (tabs) => tabs.map((tab) => tab.getBoundingClientRect().left))
  }
  try {
    await page.waitForSelector('.chat-tab')
    await write('eve', 'Eve')
    const places = await write('bob', 'Bob')
    expect(await write('eve', 'Eve with a long name')).toEqual(places)
    expect(await write('eve', 'E')).toEqual(places)
  } finally {
    await close()
  }
})

import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, test } from 'vitest'
import { openBuiltPage } from '../testing/built-page.ts'

test('chats have whole names, stay where people aim at them, and the open one in view, whatever names others take', async () => {
  const connections = [{ id: 'home', label: 'Home', address: 'home.example', state: 'connected' }]
  const { page, close } = await openBuiltPage('', {
    'connection.listTabs': { activeConnectionId: 'home', connections },
    'connection.getState': 'connected',
    'connection.getTree': [{ id: 'server-root', type: 'server', name: 'Home', parentId: null }],
    'connection.getServerInfo': { name: 'Home' },
    'chat.getMessages': [],
  })
  const write = async (uid: string, author: string) => {
    const message = { connectionId: 'home', id: author, channelId: `pm-uid-${uid}`, targetMode: 1, author }
    const line = { ...message, authorUid: uid, text: 'hi', timestamp: Date.now() }
    await page.evaluate((line) => window.mainProcess.emit('chat.messageAdded', line), line)
    await page.waitForSelector(`[role=tab][title="${author}"]`)
    return page.$$eval('.chat-tab', (tabs) => tabs.map((tab) => tab.getBoundingClientRect().left))
  }
  const cutOff = () =>
    page.$$eval('.chat-tab span', (names) =>
      names.filter((name) => name.scrollWidth > name.clientWidth).map((name) => name.textContent),
    )
  try {
    await page.waitForSelector('.chat-tab')
    await write('eve', 'Eve')
    await write('bob', 'Bob')
    const places = await write('eve', 'Eve is cooking')
    expect(await cutOff()).toEqual([])
    await page.hover('[title=Bob]')
    expect(await write('eve', 'Eve has a much longer name')).toEqual(places)
    expect(await write('eve', 'E')).toEqual(places)

    await page.click('[title=Bob]')
    await page.mouse.move(0, 0)
    await page.setViewport({ width: 400, height: 540 })
    await page.waitForFunction(() => window.innerWidth === 400)
    const serverInfo = { name: 'Home of all who like to cook' }
    const renamed = { connectionId: 'home', serverInfo }
    await page.evaluate((event) => window.mainProcess.emit('connection.serverInfoChanged', event), renamed)
    await page.waitForSelector(`[title="${serverInfo.name}"]`)
    await soon(async () => {
      const ends = await page.$$eval('.chat-tabs, .chat-tab:has([title=Bob])', (both) =>
        both.map((element) => element.getBoundingClientRect().right),
      )
      expect(ends[1]).toBeCloseTo(ends[0]!, 0)
    })
  } finally {
    await close()
  }
})

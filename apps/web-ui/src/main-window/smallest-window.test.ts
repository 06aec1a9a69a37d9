import { expect, test } from 'vitest'
import { openBuiltPage } from '../testing/built-page.ts'

const connections = [{ id: 'home', label: 'Home', address: 'home.example', state: 'connected' }]

test('the smallest windows have five lines of chat, and every menu within them', async () => {
  const { page, close } = await openBuiltPage('', {
    'connection.listTabs': { activeConnectionId: 'home', connections },
    'connection.getState': 'connected',
    'connection.getTree': [{ id: 'server-root', type: 'server', name: 'Home', parentId: null }],
    'connection.getServerInfo': null,
    'connection.selectNode': null,
    'chat.getMessages': [],
    'app.openConnectWindow': null,
    'app.openSettingsWindow': null,
  })
  const linesInView = () =>
    page.$eval(
      '.chat-lines',
      (chat) => chat.clientHeight / Number.parseFloat(getComputedStyle(chat).lineHeight),
    )
  try {
    await page.waitForSelector('.chat-lines')
    expect(await linesInView()).toBeGreaterThanOrEqual(5)

    // With nothing but the channel tree above the chat.
    await page.setViewport({ width: 480, height: 400 })
    expect(await linesInView()).toBeGreaterThanOrEqual(5)
    for (const entry of await page.$$('.menu-bar-entry > button')) {
      await entry.click()
      const { left, right } = await page.$eval('.menu', (menu) => menu.getBoundingClientRect().toJSON())
      expect(left).toBeGreaterThanOrEqual(0)
      expect(right).toBeLessThanOrEqual(480)
      await page.keyboard.press('Escape')
    }
  } finally {
    await close()
  }
})

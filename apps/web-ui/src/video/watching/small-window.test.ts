import { expect, test } from 'vitest'
import { openBuiltPage } from '../../testing/built-page.ts'

const connections = [{ id: 'home', label: 'Home', address: 'home.example', state: 'connected' }]
const sharers = [2, 3, 4, 5, 6, 7]

test('however many share something, people see what they write', async () => {
  const { page, close } = await openBuiltPage(
    '',
    {
      'connection.listTabs': { activeConnectionId: 'home', connections },
      'connection.getState': 'connected',
      'connection.getTree': [{ id: 'server-root', type: 'server', name: 'Home', parentId: null }],
      'connection.getServerInfo': null,
      'chat.getMessages': [],
      'app.getViewPreferences': { showInfoPanel: false, showToolbar: true, showStatusBar: true },
      'media.listBroadcasts': sharers.map((clientId) => ({ clientId, broadcastId: clientId, type: 1 })),
    },
    { width: 480, height: 400 },
  )
  const edge = (selector: string, side: 'top' | 'bottom') =>
    page.$eval(selector, (part, side) => part.getBoundingClientRect()[side], side)
  try {
    await (await page.waitForSelector('.video-chip'))!.click()
    await page.waitForSelector('.video-stage-body')
    expect(await edge('textarea', 'bottom')).toBeLessThanOrEqual(await edge('.status-bar', 'top'))
    expect(await edge('.video-stage-body', 'bottom')).toBeLessThanOrEqual(await edge('main', 'top'))
  } finally {
    await close()
  }
})

import { expect, test } from 'vitest'
import { openBuiltPage } from '../testing/built-page.ts'

const connections = Array.from({ length: 12 }, (_, at) => ({
  id: `tab-${at}`,
  label: `Server ${at}`,
  address: `${at}.example`,
  state: 'connected',
}))

test('however many servers are open, the active tab is in view, with room for the button that closes it', async () => {
  const { page, close } = await openBuiltPage('', {
    'connection.listTabs': { activeConnectionId: 'tab-11', connections },
    'connection.getState': 'connected',
    'connection.getTree': [],
    'connection.getServerInfo': null,
    'connection.selectNode': null,
    'chat.getMessages': [],
  })
  try {
    await page.waitForSelector('.server-tab')
    const { name, button, width } = await page.$eval('.server-tab:has([aria-selected="true"])', (tab) => ({
      name: tab.querySelector('span')!.getBoundingClientRect().toJSON(),
      button: tab.querySelector('.quiet')!.getBoundingClientRect().toJSON(),
      width: innerWidth,
    }))
    expect(name.right).toBeLessThanOrEqual(button.left)
    expect(button.right).toBeLessThanOrEqual(width)

    // Those who don't see them hear of twelve tabs, and of the buttons apart from them.
    const list = await page.accessibility.snapshot({ root: (await page.$('.server-tabs [role="tablist"]'))! })
    expect(list!.children!.map(({ role }) => role)).toEqual(connections.map(() => 'tab'))
  } finally {
    await close()
  }
})

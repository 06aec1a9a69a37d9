import type { ChatMessage } from '@brondal/shared/chat/records.ts'
import { expect, test } from 'vitest'
import { openBuiltPage } from '../testing/built-page.ts'

const MINUTE_MS = 60_000

test('texts stand in one column whatever the time says, and none covers its neighbours', async () => {
  const line = (index: number, minutesAgo: number, text = 'hi'): ChatMessage => ({
    ...{ id: `m${index}`, channelId: 'server-root', author: 'Bob', text },
    timestamp: Date.now() - minutesAgo * MINUTE_MS,
  })
  const connections = [{ id: 'home', label: 'Home', address: 'home.example', state: 'connected' }]
  const { page, close } = await openBuiltPage('', {
    'connection.listTabs': { activeConnectionId: 'home', connections },
    'connection.getState': 'connected',
    'connection.getTree': [{ id: 'server-root', type: 'server', name: 'Home', parentId: null }],
    'connection.getServerInfo': null,
    'chat.getMessages': [2000, 59, 0.9, 0].map((minutes, index) =>
      line(index, minutes, '[size=48]X[/size]\nhi'),
    ),
  })
  try {
    await page.waitForSelector('.chat-line')
    const rows = await page.evaluate(() =>
      [...document.querySelectorAll('.chat-line')].map((row) => {
        const [time, name, large] = ['time', 'button', '[style]'].map((part) =>
          row.querySelector(part)!.getBoundingClientRect(),
        )
        const { top, bottom } = row.getBoundingClientRect()
        return {
          left: name!.left,
          isInTime: time!.right <= name!.left,
          // The letters are: the frame around them is a little taller in some fonts.
          isInRow: large!.top > top - 3 && large!.bottom < bottom + 3,
        }
      }),
    )
    expect(rows).toEqual(Array(4).fill({ left: rows[0]!.left, isInTime: true, isInRow: true }))
  } finally {
    await close()
  }
})

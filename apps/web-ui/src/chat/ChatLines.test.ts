import type { ChatMessage } from '@brondal/shared/chat/records.ts'
import { expect, test } from 'vitest'
import { openBuiltPage } from '../testing/built-page.ts'

const MINUTE_MS = 60_000

const line = (index: number, minutesAgo: number, text = 'hi'): ChatMessage => ({
  ...{ id: `m${index}`, channelId: 'server-root', author: 'Bob', text },
  timestamp: Date.now() - minutesAgo * MINUTE_MS,
})

async function openChat(lines: ChatMessage[], size?: { width: number; height: number }) {
  const connections = [{ id: 'home', label: 'Home', address: 'home.example', state: 'connected' }]
  const answers = {
    'connection.listTabs': { activeConnectionId: 'home', connections },
    'connection.getState': 'connected',
    'connection.getTree': [{ id: 'server-root', type: 'server', name: 'Home', parentId: null }],
    'connection.getServerInfo': null,
    'chat.getMessages': lines,
  }
  const { page, close } = await openBuiltPage('', answers, size)
  await page.waitForSelector('.chat-line')
  return { page, close }
}

test('texts stand in one column whatever the time says, and none covers its neighbours', async () => {
  const { page, close } = await openChat(
    [2000, 59, 0.9, 0].map((minutes, index) => line(index, minutes, '[size=48]X[/size]\nhi')),
  )
  try {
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

test('in a Persian window, lines of the program begin where names do, whatever their letters', async () => {
  const { page, close } = await openChat([line(0, 0), { ...line(1, 0, 'Bob joined'), system: true }])
  try {
    const edges = await page.evaluate(() => {
      document.documentElement.dir = 'rtl'
      const texts = document.querySelectorAll('.chat-line > time + *')
      return Array.from(texts, (text) => text.getBoundingClientRect().right)
    })
    expect(edges).toEqual([edges[0], edges[0]])
  } finally {
    await close()
  }
})

test('whoever has read back follows the newest line again from the end on, whatever the height', async () => {
  const lines = Array.from({ length: 50 }, (_, index) => line(index, 1))
  // The lines get no whole number of pixels there.
  const { page, close } = await openChat(lines, { width: 900, height: 1102 })
  /** How far the end lies below the edge after somebody wrote to people who have scrolled there. */
  const hiddenAfter = (top: number, message: ChatMessage) =>
    page.evaluate(
      async (top, message) => {
        const scroller = document.querySelector('.chat-lines')!
        const drawn = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
        for (const place of [-200, top]) {
          scroller.scrollTo({ top: place })
          await drawn()
        }
        const before = scroller.scrollTop
        window.mainProcess.emit('chat.messageAdded', message)
        await drawn()
        return before - scroller.scrollTop
      },
      top,
      { ...message, connectionId: 'home' },
    )
  try {
    expect(await hiddenAfter(10, line(100, 0))).toBe(0)
    expect(await hiddenAfter(-100, line(101, 0))).toBeGreaterThan(10)
  } finally {
    await close()
  }
})

test.each([
  { what: 'a long text', text: `hi${'\n'.repeat(200)}Ada: hi` },
  { what: 'a few large letters', text: `[size=48]${'W'.repeat(150)}[/size] Ada: hi` },
])('whoever has written $what is also seen at its end', async ({ text }) => {
  const { page, close } = await openChat([line(0, 0, text)])
  try {
    await page.waitForFunction(() =>
      getComputedStyle(document.querySelector('time')!, '::before').content.includes('Bob'),
    )
  } finally {
    await close()
  }
})

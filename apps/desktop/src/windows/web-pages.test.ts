import { WebBrowser } from '@brondal/shell/web-browser.ts'
import { expect, test, vi } from 'vitest'
import { openUrlPreview } from './web-pages.ts'

vi.mock('@brondal/shell/web-browser.ts')

test('a double click opens one page', async () => {
  vi.useFakeTimers({ toFake: ['performance'] })
  const link = 'https://example.org/'
  await Promise.all([link, link, 'https://example.com/'].map(openUrlPreview))
  vi.advanceTimersByTime(1000)
  await openUrlPreview(link)
  const { open } = vi.mocked(WebBrowser).mock.instances[0]!
  expect(vi.mocked(open).mock.calls).toEqual([[link], ['https://example.com/'], [link]])
  vi.useRealTimers()
})

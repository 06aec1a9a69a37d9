import { expect, test } from 'vitest'
import { createConnectUrls } from './connect-urls.ts'

test('a URL that comes while the main page loads waits for it, and counts as the start-up connect', () => {
  const sent: string[] = []
  const urls = createConnectUrls(({ address }) => void sent.push(address))
  urls.deliver(['--updated', 'ts3server://first', 'ts3server://second'])
  expect([sent, urls.claimStartupConnect()]).toEqual([[], false])
  expect(urls.take()?.address).toBe('second')
  expect(urls.take()).toBeNull()

  urls.deliver(['ts3server://third'])
  expect(sent).toEqual(['third'])
  urls.waitForPage()
  urls.deliver(['ts3server://fourth'])
  expect([sent, urls.take()?.address]).toEqual([['third'], 'fourth'])
})

test('a URL without a host changes nothing', () => {
  const urls = createConnectUrls(() => {})
  urls.deliver(['ts3server:', 'https://example.org'])
  expect([urls.take(), urls.claimStartupConnect(), urls.claimStartupConnect()]).toEqual([null, true, false])
})

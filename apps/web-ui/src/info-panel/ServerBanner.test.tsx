// @vitest-environment jsdom
import type { ServerInfo } from '@brondal/shared/info-panel/records.ts'
import { act } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { webAddressOf } from '../pictures/testing.ts'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { BelowServerBanner } from './ServerBanner.tsx'

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'], now: 1000 })
  resetStore()
})
afterEach(() => void vi.useRealTimers())

const show = (server: Partial<ServerInfo>) =>
  act(async () =>
    useClientStore.setState({
      connectionState: 'connected',
      serverInfo: { address: 'voice.example:9987', ...server } as ServerInfo,
    }),
  )

test.each([
  { from: 'the internet', bannerUrl: 'https://images.example.org/a.png', isShown: true },
  { from: 'a device at home', bannerUrl: 'https://192.168.1.1/reboot', isShown: false },
  { from: 'whoever listens in between', bannerUrl: 'http://images.example.org/a.png', isShown: false },
  { from: 'the server itself', bannerUrl: 'http://10.0.0.7/a.png', address: '10.0.0.7:9987', isShown: true },
  { from: 'the server itself', bannerUrl: 'http://[::1]:80/a.png', address: '::1', isShown: true },
  { from: 'nowhere', bannerUrl: undefined, isShown: false },
])('a banner from $from: $isShown', async ({ bannerUrl, address = 'voice.example', isShown }) => {
  const page = await draw(<BelowServerBanner>tree</BelowServerBanner>)
  await show({ bannerUrl, address })
  expect(page.querySelector('img') !== null).toBe(isShown)
})

test('a banner loads afresh as often as the server says, and one that is missing waits for another address', async () => {
  const { invoke } = connectBridge()
  const page = await draw(<BelowServerBanner>tree</BelowServerBanner>)
  const src = () => webAddressOf(page.querySelector('img'))
  const bannerUrl = 'https://example.org/a.png?size=1'
  await show({ bannerUrl, bannerInterval: 10, bannerLinkUrl: 'https://example.org/' })
  expect(src()).toBe(`${bannerUrl}&_ts=1000`)
  await act(async () => vi.advanceTimersByTime(10_000))
  expect(src()).toBe(`${bannerUrl}&_ts=11000`)
  await fire(page.querySelector('button')!, new MouseEvent('click', { bubbles: true }))
  expect(invoke).toHaveBeenCalledWith('app.openUrlPreview', 'https://example.org/')

  await fire(page.querySelector('img')!, new Event('error'))
  await act(async () => vi.advanceTimersByTime(10_000))
  expect(src()).toBeUndefined()
  await show({ bannerUrl: 'https://example.org/b.png' })
  expect(src()).toBe('https://example.org/b.png')
})

// @vitest-environment jsdom
import type { ClientConnectionInfo } from '@brondal/shared/connection-info/records.ts'
import { act } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { drawDialogs } from '../testing/dialogs.tsx'
import { resetStore } from '../testing/store.ts'
import { client } from '../testing/two-servers.ts'
import { linePoints } from './ConnectionTrend.tsx'

beforeEach(() => void vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] }))
afterEach(() => void vi.useRealTimers())

const after = (ms: number) => act(async () => vi.advanceTimersByTime(ms))

test('somebody’s figures stay while the server is silent, and go with the person', async () => {
  resetStore({ activeConnectionId: 'home', tree: [client(5, 'Bob')] })
  const answers: unknown[] = [null, { pingMs: 20 }, null, new Error('Zu spät')]
  const streams = { total: {}, speech: {}, keepalive: {}, control: {} }
  const { invoke } = connectBridge(() => {
    const answer = answers.shift() ?? null
    if (answer instanceof Error) throw answer
    const info: Partial<ClientConnectionInfo> = { nickname: 'Bob', connectedTimeMs: 0, pingDeviationMs: 0 }
    return answer && { ...info, ...streams, ...answer }
  })
  const page = await drawDialogs()
  await act(async () =>
    useClientStore.getState().openDialog('clientConnectionInfoTarget', { clientId: 5, nickname: 'Bob' }),
  )
  expect(page.textContent).toContain('Keine Verbindungsdaten')
  await after(2000)
  expect(page.textContent).toContain('20 ms')
  expect(page.textContent).not.toContain('Keine Verbindungsdaten')
  await after(2000)
  expect(page.querySelector('[role="alert"]')).toBeNull()
  await after(2000)
  expect(page.textContent).toMatch(/20 ms.*Zu spät/)

  // The next one has got the client id.
  await act(async () => useClientStore.setState({ tree: [client(5, 'Eve')] }))
  expect(page.querySelector('dialog')).toBeNull()
  await after(4000)
  expect(invoke).toHaveBeenCalledTimes(4)
})

test('the trend lies between the lines of its grid', () => {
  expect(linePoints([0, 250, 125, -1, 300], 250)).toBe('0,96 25,10 50,53 75,96 100,10')
})

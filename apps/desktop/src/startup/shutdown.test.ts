import { app, type BrowserWindow } from '@brondal/shell/index.ts'
import { afterEach, expect, test, vi } from 'vitest'
import type { ConnectionService } from '../connections/operations.ts'
import { prepareQuitting } from './shutdown.ts'

afterEach(() => vi.restoreAllMocks())

test.each([
  { when: 'people find a place for it', saved: async () => ({ empty: false, path: '/evening.wav' }) },
  { when: 'it cannot even be asked for', saved: async () => Promise.reject(new Error('no dialog')) },
])('a running recording is offered before the program ends, and it ends when $when', async ({ saved }) => {
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(app, 'on').mockReturnValue(app)
  vi.spyOn(process, 'on').mockReturnValue(process)
  const order: string[] = []
  vi.spyOn(app, 'quit').mockImplementation(() => void order.push('quit'))
  const window = { show: () => order.push('show') } as unknown as BrowserWindow
  const voice = {
    getState: () => ({ recording: true }),
    stopRecording() {
      order.push('save')
      return saved()
    },
  } as unknown as Parameters<typeof prepareQuitting>[1]
  const connections = { listConnections: () => ({ connections: [] }) } as unknown as ConnectionService
  await prepareQuitting(connections, voice, () => window).quit()
  expect(order).toEqual(['show', 'save', 'quit'])
})

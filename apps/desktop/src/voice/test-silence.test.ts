import { EventEmitter } from 'node:events'
import { soon } from '@brondal/shared/testing/soon.ts'
import type { BrowserWindow } from '@brondal/shell/index.ts'
import { startVoiceServer } from '@brondal/voice-server/server.ts'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openTestRegistry } from '../connections/testing.ts'
import { openTestSession } from '../session/test-session.ts'
import { setMuted } from './muting.ts'
import { servedSession } from './served-tab.ts'
import { setVoiceActivation } from './talk-mode.ts'
import { beginTestSilence, endTestSilence } from './test-silence.ts'
import { openTestVoice } from './testing.ts'

vi.mock('@brondal/voice-engine/devices/available.ts', () => ({ isAudioEngineAvailable: () => true }))

test('whoever hears themselves in a test is heard by nobody else, until its last window has ended it', async () => {
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  const server = await startVoiceServer()
  const registry = openTestRegistry()
  const bert = openTestSession('Bert')
  onTestFinished(async () => {
    await Promise.all([registry.close(), bert.service.disconnect()])
    await server.close()
    vi.restoreAllMocks()
  })
  const { voice, gate } = await openTestVoice(registry)
  setVoiceActivation(voice, false, 50, false)
  await bert.connect(server.port)
  await registry.enter(server)
  const ownId = servedSession(voice)!.service.ownClientId()
  const othersSee = (isMuted: boolean) =>
    soon(() => expect(bert.session.model.clientVisualState.get(ownId)?.inputMuted).toBe(isMuted))
  const openWindow = () => {
    const closed = new AbortController()
    const webContents = new EventEmitter()
    const window = { webContents } as unknown as BrowserWindow
    return { window, webContents, gone: closed.signal, close: () => closed.abort() }
  }
  const [main, settings] = [openWindow(), openWindow()]

  beginTestSilence(voice, main)
  expect(gate.openFor).toBeNull()
  await othersSee(true)
  beginTestSilence(voice, settings)
  endTestSilence(voice, main)
  setMuted(voice, true)
  setMuted(voice, false)
  expect(gate.openFor).toBeNull()
  await othersSee(true)

  settings.close()
  expect(gate.openFor).toBe('channel')
  await othersSee(false)
  beginTestSilence(voice, main)
  expect(gate.openFor).toBeNull()
  main.webContents.emit('did-start-loading')
  expect(gate.openFor).toBe('channel')
})

import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { soon } from '@brondal/shared/testing/soon.ts'
import { app, type BrowserWindow, dialog } from '@brondal/shell/index.ts'
import { createMemoryEngine } from '@brondal/voice-engine/testing/memory-engine.ts'
import { tone } from '@brondal/voice-engine/testing/sounds.ts'
import { startVoiceServer } from '@brondal/voice-server/server.ts'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { openTestRegistry } from '../connections/testing.ts'
import type { AppServices } from '../session/subject.ts'
import { voiceRecordOf } from './app-voice.ts'
import { shutdown } from './controller/lifecycle.ts'
import { waitForDevices } from './devices/testing.ts'
import { hasRecording, keepRecordings, saveRecordings, startRecording, stopRecording } from './recording.ts'
import { ensureSharedNativeVoice } from './shared-voice.ts'
import { voice as voiceSubject } from './subject.ts'
import { openTestVoice } from './testing.ts'

vi.mock('@brondal/voice-engine/devices/available.ts', () => ({ isAudioEngineAvailable: () => true }))
vi.mock('@brondal/voice-engine/engine.ts', () => ({ createAudioEngine: () => createMemoryEngine().engine }))

const window = { isVisible: () => true } as BrowserWindow
let folder: string
beforeEach(() => {
  for (const method of ['info', 'warn'] as const) vi.spyOn(console, method).mockReturnValue()
  folder = mkdtempSync(join(tmpdir(), 'recording-'))
  app.setPath('documents', folder)
})
afterEach(() => {
  vi.restoreAllMocks()
  rmSync(folder, { recursive: true })
})

test('people see that they are recorded, on whatever server they are heard', async () => {
  const servers = await Promise.all([startVoiceServer(), startVoiceServer()])
  onTestFinished(async () => void (await Promise.all(servers.map((server) => server.close()))))
  const { voice, connections, enter } = await openTestVoice()
  const isShown = (tabId: string) => {
    const { model, service } = connections.trySession(tabId)!
    return !!model.clientRecordingState.get(service.ownClientId())
  }
  const one = await enter(servers[0]!)
  await startRecording(voice)
  expect(isShown(one)).toBe(true)
  const two = await enter(servers[1]!, { newTab: true })
  await soon(() => expect([one, two].map(isShown)).toEqual([false, true]))
  vi.spyOn(dialog, 'showSaveDialog').mockResolvedValue({ canceled: false, filePath: join(folder, 'a.wav') })
  await stopRecording(voice, window)
  expect([one, two].map(isShown)).toEqual([false, false])
})

/** Records for a moment, into the tone that the microphone hears. */
async function record(opened: Awaited<ReturnType<typeof openTestVoice>>): Promise<void> {
  const { voice, pulse } = opened
  await waitForDevices(opened, 'mouth', 'ears')
  pulse.mouth.sound = tone(440)
  await startRecording(voice)
  await delay(100)
}

test('a recording is there until people have found a place for it, or want none', async () => {
  const opened = await openTestVoice()
  const { voice } = opened
  const [missing, evening] = [join(folder, 'missing', 'a.wav'), join(folder, 'evening.wav')]
  const ask = vi.spyOn(dialog, 'showSaveDialog').mockResolvedValue({ canceled: true, filePath: '' })
  const tell = vi.spyOn(dialog, 'showMessageBox').mockResolvedValue({ response: 0 })
  ask.mockResolvedValueOnce({ canceled: true, filePath: '' })
  for (const filePath of [missing, evening]) ask.mockResolvedValueOnce({ canceled: false, filePath })

  await record(opened)
  expect(await stopRecording(voice, window)).toEqual({ empty: false, path: evening })
  expect(tell.mock.calls).toMatchObject([
    [window, { type: 'question' }],
    [window, { message: expect.stringContaining(missing) }],
  ])
  expect(readFileSync(evening).subarray(0, 4).toString()).toBe('RIFF')
  tell.mockResolvedValue({ response: 1 })
  await record(opened)
  expect(await stopRecording(voice, window)).toEqual({ empty: false })
  expect(readdirSync(folder)).toEqual(['Brondal', 'evening.wav'])
})

test('the program waits while people still look for a place', async () => {
  const opened = await openTestVoice()
  const { voice } = opened
  const chosen = Promise.withResolvers<{ canceled: boolean; filePath: string }>()
  vi.spyOn(dialog, 'showSaveDialog').mockReturnValue(chosen.promise)
  await record(opened)
  stopRecording(voice, window)
  const kept = keepRecordings(voice, window).then(() => readdirSync(folder))
  expect(hasRecording(voice)).toBe(true)
  chosen.resolve({ canceled: false, filePath: join(folder, 'evening.wav') })
  expect(await kept).toContain('evening.wav')
  expect(hasRecording(voice)).toBe(false)
})

test.each([
  { what: 'a recording that still runs', ended: 0, running: 1 },
  { what: 'one that has ended without a display to ask on', ended: 1, running: 0 },
  { what: 'both of the same second', ended: 1, running: 1 },
])('an end that asks nobody saves $what', async ({ ended, running }) => {
  const opened = await openTestVoice()
  const { voice } = opened
  vi.spyOn(dialog, 'showSaveDialog').mockRejectedValue(new Error('no display'))
  await record(opened)
  if (ended) await expect(stopRecording(voice, window)).rejects.toThrow('no display')
  if (ended && running) await record(opened)
  await saveRecordings(voice)
  const saved = readdirSync(join(folder, 'Brondal/recordings'))
  expect(saved).toEqual(Array(ended + running).fill(expect.stringMatching(/\.wav$/)))
})

test('a running recording is offered before the program ends, once people have left', async () => {
  const server = await startVoiceServer()
  onTestFinished(server.close)
  const { application, connections, enter, close } = openTestRegistry()
  onTestFinished(close)
  await enter(server)
  const order: string[] = []
  const main = { isVisible: () => true, show: () => order.push('show') } as unknown as BrowserWindow
  const windows = { main: () => main } as AppServices['windows']
  const voice = voiceRecordOf(Object.assign(application, { windows }))
  onTestFinished(() => shutdown(voice.controller))
  vi.spyOn(dialog, 'showSaveDialog').mockImplementation(async () => {
    await soon(() => expect(connections.getActiveConnectionId()).toBeNull())
    order.push('save')
    return { canceled: false, filePath: join(folder, 'evening.wav') }
  })
  expect([await voiceSubject.beforeEnd(application, main), order]).toEqual([true, []])
  await ensureSharedNativeVoice(voice)
  await soon(() => startRecording(voice))
  await delay(100)
  expect([await voiceSubject.beforeEnd(application, main), order]).toEqual([true, ['show', 'save']])
})

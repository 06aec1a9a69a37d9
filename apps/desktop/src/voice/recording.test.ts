import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { soon } from '@brondal/shared/testing/soon.ts'
import { app, type BrowserWindow, dialog } from '@brondal/shell/index.ts'
import { startVoiceServer } from '@brondal/voice-server/server.ts'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { openTestRegistry } from '../connections/testing.ts'
import type { AppServices } from '../session/subject.ts'
import { voiceOf } from './app-voice.ts'
import { createVoiceRecording } from './recording.ts'
import { voice } from './subject.ts'

const window = { isVisible: () => true } as BrowserWindow
let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'recording-'))
  app.setPath('documents', folder)
})
afterEach(() => {
  vi.restoreAllMocks()
  rmSync(folder, { recursive: true })
})

/** Somebody on the first of two servers, each of which notes what it is told. */
function open(sound: Uint8Array | null) {
  const told: [server: string, isRecording: boolean][] = []
  const server = (name: string) => ({
    service: { setOwnRecording: (isRecording: boolean) => told.push([name, isRecording]) },
  })
  let isRecording = false
  const controller = {
    isWavRecording: () => isRecording,
    async startWavRecording() {
      isRecording = true
    },
    async stopWavRecording() {
      const wasRecording = isRecording
      isRecording = false
      return wasRecording ? sound : null
    },
  }
  const service = {
    servedSession: vi.fn(() => server('One')),
    ensureSharedNativeVoice: async () => controller,
    broadcastState() {},
  }
  const needs = { controller, service } as unknown as Parameters<typeof createVoiceRecording>[0]
  return { ...createVoiceRecording(needs), service, told, two: server('Two') }
}

test('people see that they are recorded, on whatever server they are heard', async () => {
  const { startRecording, showRecording, stopRecording, service, told, two } = open(null)
  await startRecording()
  service.servedSession.mockReturnValue(two)
  showRecording()
  expect(await stopRecording(window)).toEqual({ empty: true })
  expect(told).toEqual([
    ['One', true],
    ['One', false],
    ['Two', true],
    ['Two', false],
  ])
})

test('a recording is there until people have found a place for it, or want none', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const sound = new Uint8Array(new ArrayBuffer(3, { maxByteLength: 10 }))
  const { startRecording, stopRecording } = open(sound)
  const [missing, evening] = [join(folder, 'missing', 'a.wav'), join(folder, 'evening.wav')]
  const ask = vi.spyOn(dialog, 'showSaveDialog').mockResolvedValue({ canceled: true, filePath: '' })
  const tell = vi.spyOn(dialog, 'showMessageBox').mockResolvedValue({ response: 0 })
  ask.mockResolvedValueOnce({ canceled: true, filePath: '' })
  for (const filePath of [missing, evening]) ask.mockResolvedValueOnce({ canceled: false, filePath })

  await startRecording()
  expect(await stopRecording(window)).toEqual({ empty: false, path: evening })
  expect(tell.mock.calls).toMatchObject([
    [window, { type: 'question' }],
    [window, { message: expect.stringContaining(missing) }],
  ])
  expect([...readFileSync(evening)]).toEqual([...sound])
  tell.mockResolvedValue({ response: 1 })
  await startRecording()
  expect(await stopRecording(window)).toEqual({ empty: false })
  expect(readdirSync(folder)).toEqual(['Brondal', 'evening.wav'])
})

test('the program waits while people still look for a place', async () => {
  const { startRecording, stopRecording, hasRecording, keepRecordings } = open(new Uint8Array(3))
  const chosen = Promise.withResolvers<{ canceled: boolean; filePath: string }>()
  vi.spyOn(dialog, 'showSaveDialog').mockReturnValue(chosen.promise)
  await startRecording()
  stopRecording(window)
  const kept = keepRecordings(window).then(() => readdirSync(folder))
  expect(hasRecording()).toBe(true)
  chosen.resolve({ canceled: false, filePath: join(folder, 'evening.wav') })
  expect(await kept).toContain('evening.wav')
  expect(hasRecording()).toBe(false)
})

test.each([
  { what: 'a recording that still runs', ended: 0, running: 1 },
  { what: 'one that has ended without a display to ask on', ended: 1, running: 0 },
  { what: 'both of the same second', ended: 1, running: 1 },
])('an end that asks nobody saves $what', async ({ ended, running }) => {
  const { startRecording, stopRecording, saveRecordings } = open(new Uint8Array(3))
  vi.spyOn(dialog, 'showSaveDialog').mockRejectedValue(new Error('no display'))
  await startRecording()
  if (ended) await expect(stopRecording(window)).rejects.toThrow('no display')
  if (ended && running) await startRecording()
  await saveRecordings()
  const saved = readdirSync(join(folder, 'Brondal/recordings'))
  expect(saved).toEqual(Array(ended + running).fill(expect.stringMatching(/\.wav$/)))
})

test('a running recording is offered before the program ends, once people have left', async () => {
  for (const method of ['info', 'warn'] as const) vi.spyOn(console, method).mockReturnValue()
  const server = await startVoiceServer()
  onTestFinished(server.close)
  const { application, connections, enter, close } = openTestRegistry()
  onTestFinished(close)
  await enter(server)
  const order: string[] = []
  const main = { show: () => order.push('show') } as unknown as BrowserWindow
  const service = voiceOf(
    Object.assign(application, { windows: { main: () => main } as AppServices['windows'] }),
  )
  vi.spyOn(service, 'keepRecordings').mockImplementation(async () => {
    await soon(() => expect(connections.getActiveConnectionId()).toBeNull())
    order.push('save')
  })
  expect([await voice.beforeEnd(application, main), order]).toEqual([true, []])
  vi.spyOn(service, 'hasRecording').mockReturnValue(true)
  expect([await voice.beforeEnd(application, main), order]).toEqual([true, ['show', 'save']])
})

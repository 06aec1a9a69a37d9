import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, test, vi } from 'vitest'
import { newClientEntry } from './clients/entry.ts'
import { createEventLog } from './event-log/log.ts'
import { changeVisualState } from './lamps/visual-state.ts'
import type { VoiceEngine } from './lamps/voice-engine.ts'
import { createOwnAudio } from './own-audio.ts'
import { createTestClient, createTestCore, type TestAnswer } from './testing.ts'

const [OWN, BOB, EVE] = [1, 2, 3]

/** Bob is in our channel, Eve is elsewhere. */
function openSession(answer?: TestAnswer) {
  const told: string[] = []
  const clearAllRemoteTalkingVisuals = vi.fn()
  const core = createTestCore({
    ownClientId: () => OWN,
    clearAllRemoteTalkingVisuals,
    ...{
      emitOwnTalkingIfChanged() {},
      rebuildTree() {},
      requestTreeRebuild() {},
      scheduleTalkingTreeRebuild() {},
    },
    requireConnectedClient: () => core.model.client!,
    emitSound: (key) => void told.push(key),
    pushEvent: (text) => void told.push(text),
  })
  const { model, service } = core
  const { reset: _, ...operations } = createOwnAudio(core)
  const { pushFailure } = createEventLog(core)
  Object.assign(service, operations, { pushFailure })
  const client = createTestClient({ answer })
  Object.assign(model, { client, state: 'connected', ownChannelId: 1n })
  for (const [id, nickname] of [
    [OWN, 'Ada'],
    [BOB, 'Bob'],
    [EVE, 'Eve'],
  ] as const) {
    model.clientMap.set(id, { ...newClientEntry(id), nickname, channelID: id === EVE ? 2n : 1n })
  }
  const marks = () =>
    Object.entries(model.clientVisualState.get(OWN) ?? {}).flatMap(([mark, isSet]) => (isSet ? [mark] : []))
  return { ...core, told, lines: client.lines, marks, clearAllRemoteTalkingVisuals }
}

test('the own marks follow what the user mutes, and the server hears of every choice', async () => {
  const info = vi.spyOn(console, 'info').mockReturnValue()
  const { model, service, marks, lines, clearAllRemoteTalkingVisuals } = openSession()
  changeVisualState(model, OWN, { talking: true })
  service.setOwnWhispering(true)
  const mute = (input: boolean, output: boolean) => {
    service.updateOwnAudioState(input, output)
    return marks()
  }
  expect(mute(false, false)).toEqual(['talking', 'whispering'])
  expect(mute(true, false)).toEqual(['inputMuted'])
  expect(mute(true, true)).toEqual(['inputMuted', 'outputMuted'])
  expect(mute(true, true)).toEqual(['inputMuted', 'outputMuted'])
  expect(mute(false, false)).toEqual([])
  expect(clearAllRemoteTalkingVisuals).toHaveBeenCalledOnce()
  const sent = lines.map((line) => line.replaceAll(/[^\d ]/g, '').trim())
  expect(sent).toEqual(['0 0', '1 0', '1 1', '1 1', '0 0'])
  expect(lines[1]).toBe('clientupdate client_input_muted=1 client_output_muted=0')

  model.nativeVoice = { isContinuousTransmit: () => true } as VoiceEngine
  expect(mute(false, false)).toEqual(['talking'])
  model.state = 'reconnecting'
  expect(mute(true, true)).toEqual(['talking'])
  await soon(() => expect(info).toHaveBeenCalledOnce())
  vi.restoreAllMocks()
})

test('what the server refuses stays as the user chose it, with a line in the log', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  const { service, model, told, marks } = openSession(() => new Error('no'))
  service.updateOwnAudioState(true, false)
  service.setOwnRecording(true)
  await soon(() =>
    expect(told).toEqual([
      'Audio-Status konnte nicht übertragen werden: no',
      'Aufnahme-Status konnte nicht übertragen werden: no',
    ]),
  )
  expect([marks(), model.clientRecordingState.get(OWN)]).toEqual([['inputMuted'], true])
  expect(warn.mock.calls).toEqual([
    [
      '[connection] own audio after connect: inputMuted=true outputMuted=false away=false clientupdate=failed (no)',
    ],
  ])
  vi.restoreAllMocks()
})

test.each([
  {
    when: 'records already',
    id: BOB,
    reports: '1',
    told: ['recording.active', 'Bob nimmt den Channel jetzt auf'],
  },
  {
    when: 'starts and stops',
    id: BOB,
    reports: '0110',
    told: [
      ...['recording.started', 'Bob nimmt den Channel jetzt auf'],
      ...['recording.stopped', 'Bob hat die Aufnahme beendet'],
    ],
  },
  { when: 'does not record', id: BOB, reports: '00', told: [] },
  { when: 'is elsewhere', id: EVE, reports: '01', told: [] },
  { when: 'is the user', id: OWN, reports: '01', told: [] },
  { when: 'is not in view yet', id: 9, reports: '1', told: [] },
])('what people hear of a recorder who $when', ({ id, reports, told }) => {
  const session = openSession()
  for (const client_is_recording of reports)
    session.service.handleClientRecordingFlag(id, { client_is_recording })
  session.service.handleClientRecordingFlag(id, {})
  expect(session.told).toEqual(told)
  expect(session.model.clientRecordingState.get(id)).toBe(reports.endsWith('1'))
})

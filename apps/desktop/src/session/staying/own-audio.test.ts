import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, test, vi } from 'vitest'
import { changeVisualState } from '../clients/visual-state.ts'
import type { VoiceEngine } from '../model/voice-engine.ts'
import { allowProtocolSounds } from '../sounds/emit.ts'
import { createTestClient, createTestSession, type TestAnswer } from '../testing.ts'

const [OWN, BOB, EVE] = [1, 2, 3]

/** Bob is in our channel, Eve is elsewhere. */
function openSession(answer?: TestAnswer) {
  const session = createTestSession()
  const { model, hear, broadcasts } = session
  hear(
    'notifycliententerview',
    { clid: `${OWN}`, ctid: '1', client_nickname: 'Ada' },
    { clid: `${BOB}`, ctid: '1', client_nickname: 'Bob' },
    { clid: `${EVE}`, ctid: '2', client_nickname: 'Eve' },
  )
  const client = createTestClient({ answer })
  Object.assign(model, { client, state: 'connected', ownChannelId: 1n })
  allowProtocolSounds(session)
  const marks = (clientId = OWN) =>
    Object.entries(model.clientVisualState.get(clientId) ?? {}).flatMap(([mark, isSet]) =>
      isSet ? [mark] : [],
    )
  /** Sounds and lines, in order. */
  const told = () =>
    broadcasts.flatMap(({ payload }) => {
      const { key, text } = payload as { key?: string; text?: string }
      return key ?? text ?? []
    })
  return { ...session, lines: client.lines, marks, told }
}

test('the own marks follow what the user mutes, and the server hears of every choice', async () => {
  const info = vi.spyOn(console, 'info').mockReturnValue()
  const { model, service, marks, lines } = openSession()
  for (const clientId of [OWN, BOB]) changeVisualState(model, clientId, { talking: true })
  service.setOwnWhispering(true)
  const mute = (input: boolean, output: boolean) => {
    service.updateOwnAudioState(input, output)
    return marks()
  }
  expect(mute(false, false)).toEqual(['talking', 'whispering'])
  expect(mute(true, false)).toEqual(['inputMuted'])
  expect(marks(BOB)).toEqual(['talking'])
  expect(mute(true, true)).toEqual(['inputMuted', 'outputMuted'])
  expect(mute(true, true)).toEqual(['inputMuted', 'outputMuted'])
  expect(marks(BOB)).toEqual([])
  expect(mute(false, false)).toEqual([])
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
    expect(told()).toEqual([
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
  const clid = `${id}`
  for (const client_is_recording of reports)
    session.hear('notifyclientupdated', { clid, client_is_recording })
  session.hear('notifyclientupdated', { clid })
  expect(session.told()).toEqual(told)
  expect(session.model.clientRecordingState.get(id)).toBe(reports.endsWith('1'))
})

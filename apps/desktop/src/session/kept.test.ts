import { expect, test } from 'vitest'
import { keptForClients, keptForConnection, keptForTab } from './kept.ts'
import { clearRemoteState } from './leaving/reset.ts'
import { createTestSession } from './testing.ts'

test('what is kept goes with its client, its connection or its tab', () => {
  const noteOf = keptForClients<string>()
  const workOf = keptForConnection((_session, signal) => ({ signal }))
  const choiceOf = keptForTab(() => ({ isMuted: false }))
  const [session, elsewhere] = [createTestSession(), createTestSession()]
  noteOf(session).set(5, 'Ada').set(6, 'Bob')
  session.hear('notifyclientleftview', { clid: '5' })
  expect([[...noteOf(session)], [...noteOf(elsewhere)]]).toEqual([[[6, 'Bob']], []])

  const work = workOf(session)
  expect(workOf(session)).toBe(work)
  choiceOf(session).isMuted = true
  clearRemoteState(session)
  expect([work.signal.aborted, workOf(session).signal.aborted]).toEqual([true, false])
  expect([noteOf(session).size, choiceOf(session).isMuted]).toEqual([0, true])
})

import { expect, test } from 'vitest'
import { keptForClients, keptForConnection, keptForTab } from './kept.ts'
import { createSession } from './service.ts'

const openSession = () => createSession({ connectionId: '', broadcast() {} })

test('what is kept goes with its client, its connection or its tab', () => {
  const noteOf = keptForClients<string>()
  const workOf = keptForConnection((_session, signal) => ({ signal }))
  const choiceOf = keptForTab(() => ({ isMuted: false }))
  const [session, elsewhere] = [openSession(), openSession()]
  noteOf(session).set(5, 'Ada').set(6, 'Bob')
  session.service.removeClientEntry({ clid: '5' })
  expect([[...noteOf(session)], [...noteOf(elsewhere)]]).toEqual([[[6, 'Bob']], []])

  const work = workOf(session)
  expect(workOf(session)).toBe(work)
  choiceOf(session).isMuted = true
  session.service.clearRemoteState()
  expect([work.signal.aborted, workOf(session).signal.aborted]).toEqual([true, false])
  expect([noteOf(session).size, choiceOf(session).isMuted]).toEqual([0, true])
})

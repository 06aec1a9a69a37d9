import { expect, onTestFinished, test, vi } from 'vitest'
import { createPendingCommands } from './pending-commands.ts'

test('an answer that comes too late is not taken for that of the next question', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { run, collect, settle } = createPendingCommands()
  const ask = (returnCode: { is?: string }) =>
    run('channelclientlist', { timeoutMs: 100 }, (code) => {
      returnCode.is = code
    })
  const [slow, next, last] = [{ is: '' }, { is: '' }, { is: '' }]
  const asked = ask(slow)
  const refused = expect(asked).rejects.toThrow()
  vi.advanceTimersByTime(100)
  await refused
  const answer = ask(next)
  collect('channelclientlist', { cid: '1' })
  settle([{ id: '0', return_code: slow.is }])
  collect('channelclientlist', { cid: '2' })
  settle([{ id: '0', return_code: next.is }])
  expect(await answer).toEqual([{ cid: '2' }])

  // Some questions are never answered. The one after the next has its own again.
  const lost = ask({})
  const given = expect(lost).rejects.toThrow()
  vi.advanceTimersByTime(100)
  await given
  const first = ask(next)
  settle([{ id: '0', return_code: next.is }])
  await first
  const second = ask(last)
  collect('channelclientlist', { cid: '3' })
  settle([{ id: '0', return_code: last.is }])
  expect(await second).toEqual([{ cid: '3' }])
})

import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createPendingCommands } from '../protocol/pending-commands.ts'
import { openServerOperations } from './testing.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

// Whoever leaves a tab open overnight still has their memory in the morning.
test.each([
  {
    what: 'one channel that moves for ever',
    begin() {
      const { model, addChannels } = openServerOperations()
      addChannels({ cid: '1' })
      const channel = model.channelMap.get(1n)!
      return (count: number) => model.channelMap.set(1n, { ...channel, order: BigInt(count) })
    },
  },
  {
    what: 'films of people who are not there',
    begin() {
      const { hear } = openServerOperations()
      return (count: number) => hear('notifyplugincmd', { name: 'rizareze-w2g', invokerid: `${count}` })
    },
  },
  {
    what: 'a right that is called by another name each time',
    begin() {
      const { hear } = openServerOperations()
      return (count: number) =>
        hear('notifyclientneededpermissions', { permid: '1', permsid: `${count}`.padStart(150) })
    },
  },
  {
    what: 'answers that come too late',
    begin() {
      const { run, collect } = createPendingCommands()
      let return_code = ''
      return (count: number) => {
        const send = (code: string) => {
          return_code = code
        }
        if (count % 1_000 === 1) run('clientlist', { timeoutMs: 100 }, send).catch(() => {})
        collect('clientlist', { return_code, client_nickname: `${count}`.padStart(200) })
        if (count % 1_000 === 0) vi.advanceTimersByTime(100)
      }
    },
  },
])('a server does not fill the memory with $what', ({ begin }) => {
  setFlagsFromString('--expose-gc')
  const collectGarbage: () => void = runInNewContext('gc')
  const usedMb = () => {
    collectGarbage()
    return process.memoryUsage().heapUsed / 1e6
  }
  const say = begin()
  const before = usedMb()
  for (let count = 1; count <= 300_000; count += 1) say(count)
  expect(usedMb() - before).toBeLessThan(40)
  say(0)
})

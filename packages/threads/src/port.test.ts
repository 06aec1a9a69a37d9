import { MessageChannel, type MessagePort } from 'node:worker_threads'
import { expect, onTestFinished, test } from 'vitest'
import { connectPort } from './port.ts'

type Clerk = {
  write(word: string): void
  read(): Promise<string[]>
  fail(): Promise<void>
  wait(): Promise<void>
  reachOver(port: MessagePort): void
}

function hireClerk() {
  const { port1, port2 } = new MessageChannel()
  onTestFinished(() => port1.close())
  const words: string[] = []
  const listener: Clerk = {
    write: (word) => void words.push(word),
    read: async () => words,
    fail: async () => {
      throw new RangeError('out of paper')
    },
    wait: () => new Promise(() => {}),
    reachOver: (port) => connectPort<Clerk>(port).tell.write('from afar'),
  }
  connectPort(port2, listener)
  return { clerk: connectPort<Clerk>(port1), port: port1 }
}

test('calls keep their order, answers and failures come back, ports move over', async () => {
  const { clerk } = hireClerk()
  clerk.tell.write('one')
  const first = clerk.ask.read()
  clerk.tell.write('two')
  expect(await first).toEqual(['one'])
  expect(await clerk.ask.read()).toEqual(['one', 'two'])
  await expect(clerk.ask.fail()).rejects.toThrow(new RangeError('out of paper'))

  const { port1, port2 } = new MessageChannel()
  const heard = Promise.withResolvers<string>()
  connectPort(port1, { write: heard.resolve })
  clerk.tell.reachOver(port2)
  expect(await heard.promise).toBe('from afar')
  port1.close()
})

test('nobody waits for a thread that has gone', async () => {
  const { clerk, port } = hireClerk()
  const waiting = clerk.ask.wait()
  port.close()
  await expect(waiting).rejects.toThrow('has ended')
  await expect(clerk.ask.read()).rejects.toThrow('has ended')
})

import { EventEmitter } from 'node:events'
import type { ServerResponse } from 'node:http'
import { Readable } from 'node:stream'
import { expect, test } from 'vitest'
import { createReaders } from './readers.ts'

test('who asks for many long answers and reads none gets few, and keeps nobody else from theirs', () => {
  const { mustHaveRoom } = createReaders()
  const responses: EventEmitter[] = []
  const ask = (address: string, bytes = 1_000_000) => {
    const response = new EventEmitter()
    mustHaveRoom(address, Buffer.alloc(bytes), response as unknown as ServerResponse)
    responses.push(response)
  }
  for (let count = 0; count < 20; count += 1) ask('192.0.2.1')
  expect(() => ask('192.0.2.1')).toThrow('request.tooManyAtOnce')
  ask('192.0.2.1', 100)
  ask('192.0.2.2')
  responses[0]!.emit('close')
  ask('192.0.2.1')
})

test('whoever has hung up gets no file, and none stays open for them', () => {
  const file = Readable.from(['x'])
  const gone = { destroyed: true } as ServerResponse
  expect(() => createReaders().mustHaveRoom('192.0.2.1', file, gone)).toThrow()
  expect(file.destroyed).toBe(true)
})

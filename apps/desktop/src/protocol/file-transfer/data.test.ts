import { createServer, type Socket } from 'node:net'
import { Readable, Writable } from 'node:stream'
import { buffer } from 'node:stream/consumers'
import { setTimeout as delay } from 'node:timers/promises'
import { reportOf } from '@brondal/voice-link/file-pace.ts'
import { afterEach, expect, test } from 'vitest'
import { downloadFileData, uploadFileData } from './data.ts'

const file = Buffer.alloc(8_000_000, 'Brondal')
let stopServer = async () => {}
afterEach(() => stopServer())

async function listen(serve: (socket: Socket) => void): Promise<number> {
  const sockets = new Set<Socket>()
  const server = createServer({ allowHalfOpen: true }, (socket) => {
    sockets.add(socket)
    socket.on('error', () => {})
    serve(socket)
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  stopServer = async () => {
    for (const socket of sockets) socket.destroy()
    await new Promise((resolve) => server.close(resolve))
  }
  return (server.address() as { port: number }).port
}

test.each([false, true])('an upload arrives whole, after its key (reported: %s)', async (isReported) => {
  const received = Promise.withResolvers<Buffer>()
  const port = await listen(async (socket) => {
    if (isReported) socket.on('data', (chunk) => socket.write(reportOf(chunk.length)))
    received.resolve(await buffer(socket))
    socket.end()
  })
  await uploadFileData('127.0.0.1', port, { fileTransferKey: 'KEY', isReported }, Readable.from([file]))
  expect((await received.promise).equals(Buffer.concat([Buffer.from('KEY'), file]))).toBe(true)
})

test.each([
  { how: 'closes', cut: (socket: Socket) => socket.destroy() },
  { how: 'resets the connection', cut: (socket: Socket) => socket.resetAndDestroy() },
])('an upload fails when the server $how before it has everything', async ({ cut }) => {
  const port = await listen((socket) => socket.once('data', () => cut(socket)))
  const slowly = async function* () {
    for (let part = 0; part < 8; part++) {
      yield file.subarray(0, 1_000_000)
      await delay(5)
    }
  }
  await expect(
    uploadFileData('127.0.0.1', port, { fileTransferKey: 'KEY' }, Readable.from(slowly())),
  ).rejects.toThrow()
})

test('a small upload that the server did not read fails too', async () => {
  const port = await listen((socket) => setTimeout(() => socket.resetAndDestroy(), 50))
  await expect(
    uploadFileData('127.0.0.1', port, { fileTransferKey: 'KEY' }, Readable.from(['small'])),
  ).rejects.toThrow('ECONNRESET')
})

test('a download is done when a slow target has taken all of it', async () => {
  // What comes after the announced size does not belong to the file.
  const port = await listen((socket) => socket.once('data', () => socket.write(`${file}more`)))
  const taken: Buffer[] = []
  const slow = new Writable({
    write: (chunk, _encoding, done) => {
      taken.push(chunk)
      setImmediate(done)
    },
    final: (done) => {
      setTimeout(() => {
        taken.push(Buffer.from('end'))
        done()
      }, 20)
    },
  })
  await downloadFileData('127.0.0.1', port, { fileTransferKey: 'KEY', size: BigInt(file.length) }, slow)
  expect(Buffer.concat(taken).equals(Buffer.concat([file, Buffer.from('end')]))).toBe(true)
})

test.each([
  { when: 'the server closes early', size: 10n, error: '4 B von 10 B' },
  { when: 'the target fails', size: 4n, target: 'disk full', error: 'disk full' },
])('a download fails when $when, and its target does not finish', async ({ size, target, error }) => {
  const port = await listen((socket) => socket.once('data', () => socket.end('half')))
  let finished = false
  const dest = new Writable({
    write: (_chunk, _encoding, done) => done(target ? new Error(target) : null),
    final: (done) => {
      finished = true
      done()
    },
  })
  await expect(downloadFileData('127.0.0.1', port, { fileTransferKey: 'KEY', size }, dest)).rejects.toThrow(
    error,
  )
  expect({ finished, destroyed: dest.destroyed }).toEqual({ finished: false, destroyed: true })
})

test('an empty file is complete when the server closes', async () => {
  const port = await listen((socket) => socket.once('data', () => socket.end()))
  const dest = new Writable()
  await downloadFileData('127.0.0.1', port, { fileTransferKey: 'KEY', size: 0n }, dest)
  expect(dest.writableFinished).toBe(true)
})

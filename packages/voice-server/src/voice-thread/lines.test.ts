import { randomBytes } from 'node:crypto'
import { createLine } from '@brondal/voice-link/datagrams/line.ts'
import { Kind, MOST_BYTES } from '@brondal/voice-link/datagrams/seal.ts'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createClientLine } from './client-line.ts'
import { createLines } from './lines.ts'
import { testClient } from './testing.ts'

const home = { address: '192.0.2.1', port: 4000 }
const neighbour = { address: '192.0.2.1', port: 5000 }
const elsewhere = { address: '198.51.100.7', port: 4000 }

test('datagrams forged with the id of somebody cost only those who send them', () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'performance'] })
  onTestFinished(() => void vi.useRealTimers())
  const [id, there, back] = [randomBytes(8), randomBytes(32), randomBytes(32)]
  const ada = testClient(7)
  let room = Buffer.alloc(0)
  let sent = Buffer.alloc(0)
  const end = {
    room: () => (room = Buffer.alloc(MOST_BYTES)),
    send(bytes: number) {
      sent = room.subarray(0, bytes)
    },
    flush() {},
    stream() {},
    lately: () => [],
  }
  const keys = { id, sealKey: back, openKey: there }
  const socket = { ...end, addressOf: (place: typeof home) => ({ ...place, record: undefined }) }
  ada.line = createClientLine(ada, { speak() {}, whisper() {}, play() {} }, keys, { ...end, socket })
  const far = createLine<null>({ id, sealKey: there, openKey: back }, { ...end, isAmong: () => true }, 0)
  const lines = createLines(
    () => {},
    () => {},
  )
  lines.add(ada, keys)

  /** Whether the server takes what she says from there. */
  function isHeard(from: typeof home): boolean {
    far.knock(performance.now())
    lines.receive(Buffer.from(sent), from)
    return ada.line!.takeFigures().received.packets === 1
  }
  function moveTo(place: typeof home): void {
    isHeard(place)
    const word = far.receive(Buffer.from(sent), performance.now())!
    far.send(Kind.wordBack, word.body)
    lines.receive(Buffer.from(sent), place)
    ada.line!.takeFigures()
  }
  moveTo(home)
  const forged = Buffer.concat([Buffer.of(Kind.voice), id, randomBytes(50)])
  for (let count = 0; count < 5000; count += 1) lines.receive(Buffer.from(forged), neighbour)
  expect([home, neighbour, elsewhere].map(isHeard)).toEqual([true, false, true])
})

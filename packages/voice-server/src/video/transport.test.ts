import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, onTestFinished, test } from 'vitest'
import { createPage } from './page.ts'
import { readPageDescription } from './page-description.ts'
import { writeRtpHeader } from './streams/rtp.ts'
import { NO_SECRETS, offerOf, openPeer } from './testing/peer.ts'
import { openPort, type Port } from './transport.ts'

const news = { assign() {}, overloaded() {} }

test('a packet that is repeated far too late gets lost, and the next one arrives', async () => {
  const port = await openPort('127.0.0.1', 0)
  let transport!: ReturnType<Port['connect']>
  const opened = Promise.withResolvers<void>()
  const connect: Port['connect'] = (page, { received }) => {
    transport = port.connect(page, { opened: opened.resolve, received })
    return transport
  }
  const peer = await openPeer(1, 3, async (offer) => {
    const page = createPage({ ...port, connect }, '127.0.0.1', readPageDescription(offer)!, news)
    onTestFinished(page.end)
    return page.answer(readPageDescription(offer)!)!
  })
  onTestFinished(peer.close)
  await opened.promise

  const heard: number[] = []
  const { promise, resolve } = Promise.withResolvers<void>()
  peer.hear((packet) => {
    heard.push(packet.readUInt16BE(2))
    if (heard.at(-1) === 5001) resolve()
  })
  for (const number of [5000, 100, 5001]) {
    const packet = Buffer.alloc(100)
    writeRtpHeader(packet, 120, true, 2, number, 0)
    transport.send(packet)
  }
  await promise
  expect(heard).toEqual([5000, 5001])
})

test('nothing is kept of a page that has gone', async () => {
  setFlagsFromString('--expose-gc')
  const collectGarbage: () => void = runInNewContext('gc')
  const port = await openPort('127.0.0.1', 0)
  const visit = () => {
    const page = createPage(port, '127.0.0.1', readPageDescription(offerOf(NO_SECRETS, []))!, news)
    page.end()
    return new WeakRef(page.line)
  }
  const line = visit()
  await soon(() => {
    collectGarbage()
    expect(line.deref() === undefined).toBe(true)
  })
})

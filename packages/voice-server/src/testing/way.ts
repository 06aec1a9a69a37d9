import { once } from 'node:events'
import { type AddressInfo, connect, createServer, type Socket } from 'node:net'
import { onTestFinished } from 'vitest'

/** A way to the server that can die without a word, as a network does. */
export async function openWay(port: number) {
  const ways: { there: Socket; back: Socket }[] = []
  const listener = createServer((there) => {
    const back = connect(port, '127.0.0.1')
    ways.push({ there, back })
    for (const end of [there, back]) end.on('error', () => {})
    there.pipe(back).pipe(there)
  }).listen(0, '127.0.0.1')
  await once(listener, 'listening')
  const end = () => {
    for (const one of ways.flatMap(({ there, back }) => [there, back])) one.destroy()
  }
  onTestFinished(() => {
    end()
    listener.close()
  })
  return {
    port: (listener.address() as AddressInfo).port,
    die() {
      for (const end of ways.flatMap(({ there, back }) => [there, back])) end.unpipe()
    },
    /** What was under way to the server arrives after all. */
    comeLate() {
      for (const { there, back } of ways) there.pipe(back)
    },
    /** Both ends learn that it is gone. */
    end,
    /** What the server says waits, until it may go on. */
    holdBack() {
      for (const { back } of ways) back.unpipe()
    },
    goOn() {
      for (const { there, back } of ways) back.pipe(there)
    },
  }
}

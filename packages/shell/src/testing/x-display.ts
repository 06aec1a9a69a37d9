import { spawn } from 'node:child_process'
import { once } from 'node:events'
import type { XTestExtension } from 'x11'
import { findProgram } from '../system/run-program.ts'
import { connect } from '../system/x-server.ts'

const xvfb = findProgram('Xvfb')
export const hasXvfb = xvfb !== undefined

/** An X server that nobody sees, by the name of its display. */
export async function startXServer(): Promise<{ display: string; close(): void }> {
  const server = spawn(xvfb!, ['-displayfd', '3', '-nolisten', 'tcp', '-noreset'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  })
  const [number] = await once(server.stdio[3]!, 'data')
  return { display: `:${String(number).trim()}`, close: () => void server.kill() }
}

/** Presses keys and mouse buttons on the display of this process, by the numbers that they have there. */
export async function openKeyboard() {
  const { client, root } = await connect()
  const { FakeInput } = await new Promise<XTestExtension>((resolve) => {
    client.require('xtest', (_error, extension) => resolve(extension))
  })
  const does = (type: number) => (number: number) => FakeInput(type, number, 0, root, 0, 0)
  const [press, release, pressButton, releaseButton] = [does(2), does(3), does(4), does(5)]
  const isAnswered = () => new Promise((resolve) => client.GetInputFocus(resolve))
  return {
    /** The X server has done what other connections had asked for before: it hears all of them in each round. */
    async othersAreHeard() {
      await isAnswered()
      await isAnswered()
    },
    press,
    release,
    tap(key: number) {
      press(key)
      release(key)
    },
    click(button: number) {
      pressButton(button)
      releaseButton(button)
    },
    setSymbol: (key: number, symbol: string) => client.ChangeKeyboardMapping(key, 1, [symbol.charCodeAt(0)]),
  }
}

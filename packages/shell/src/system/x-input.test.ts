import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { XTestExtension } from 'x11'
import { findProgram } from './run-program.ts'
import { openXInput } from './x-input.ts'
import { connect } from './x-server.ts'

const xvfb = findProgram('Xvfb')
let server: ChildProcess

beforeAll(async () => {
  if (!xvfb) return
  server = spawn(xvfb, ['-displayfd', '3', '-nolisten', 'tcp', '-noreset'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  })
  const [number] = await once(server.stdio[3]!, 'data')
  vi.stubEnv('DISPLAY', `:${String(number).trim()}`)
})
afterAll(() => void server?.kill())

const [M, F8, LEFT_CTRL, LEFT_ALT, BACK] = [58, 74, 37, 64, 8]

test.runIf(xvfb)('other programs are heard by the wanted keys alone, until they are released', async () => {
  const heard: string[] = []
  const input = await openXInput({
    isWanted: (press) => 'button' in press || press.code === 'F8' || (press.key === 'm' && press.control),
    hear: ({ type, alt, ...input }) =>
      heard.push(`${type} ${'button' in input ? input.button : input.key}${alt ? ' with Alt' : ''}`),
    letGo: () => heard.push('let go'),
  })
  const keyboard = await openKeyboard()
  input.listen(true)
  await soon(() => {
    keyboard.tap(F8)
    expect(heard.at(-1)).toBe('keyUp F8')
  })
  const others = () => heard.filter((event) => !event.endsWith('F8'))

  keyboard.tap(M)
  for (const key of [LEFT_CTRL, LEFT_ALT, M]) keyboard.press(key)
  await soon(() => expect(others()).toEqual(['keyDown m with Alt']))
  // People change the layout while they hold a key.
  keyboard.setSymbol(M, 'n')
  for (const key of [LEFT_CTRL, LEFT_ALT, M]) keyboard.release(key)
  keyboard.click(BACK)
  const rest = ['keyUp m with Alt', 'mouseDown 3', 'mouseUp 3']
  await soon(() => expect(others().slice(1)).toEqual(rest))
})

/** What people do in another program, by the numbers of keys and buttons. */
async function openKeyboard() {
  const { client, root } = await connect()
  const { FakeInput } = await new Promise<XTestExtension>((resolve) => {
    client.require('xtest', (_error, extension) => resolve(extension))
  })
  const does = (type: number) => (number: number) => FakeInput(type, number, 0, root, 0, 0)
  const [press, release, pressButton, releaseButton] = [does(2), does(3), does(4), does(5)]
  return {
    press,
    release,
    tap: (key: number) => [press, release].forEach((act) => void act(key)),
    click: (button: number) => [pressButton, releaseButton].forEach((act) => void act(button)),
    setSymbol: (key: number, symbol: string) => client.ChangeKeyboardMapping(key, 1, [symbol.charCodeAt(0)]),
  }
}

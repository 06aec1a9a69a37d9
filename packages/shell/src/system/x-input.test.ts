import { soon } from '@brondal/shared/testing/soon.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { hasXvfb, openKeyboard, startXServer } from '../testing/x-display.ts'
import { openXInput } from './x-input.ts'

let server: Awaited<ReturnType<typeof startXServer>> | undefined

beforeAll(async () => {
  if (!hasXvfb) return
  server = await startXServer()
  vi.stubEnv('DISPLAY', server.display)
})
afterAll(() => server?.close())

const [M, F8, LEFT_CTRL, LEFT_ALT, LEFT, BACK] = [58, 74, 37, 64, 1, 8]

test.runIf(hasXvfb)(
  'other programs are heard by the wanted keys alone, until they are released',
  async () => {
    const heard: string[] = []
    const input = await openXInput({
      isWanted: (press) => 'button' in press || press.code === 'F8' || (press.key === 'm' && press.control),
      hear({ type, alt, ...input }) {
        const name = 'button' in input ? input.button : `${input.key}${input.isAlone ? ' alone' : ''}`
        heard.push(`${type} ${name}${alt ? ' with Alt' : ''}`)
      },
      letGo: () => heard.push('let go'),
    })
    const keyboard = await openKeyboard()
    input.listen(true)
    await soon(() => {
      keyboard.tap(F8)
      expect(heard.at(-1)).toBe('keyUp F8 alone')
    })
    const others = () => heard.filter((event) => !event.includes('F8'))

    keyboard.tap(M)
    for (const key of [LEFT_CTRL, LEFT_ALT, M]) keyboard.press(key)
    await soon(() => expect(others()).toEqual(['keyDown m with Alt']))
    expect(await Promise.all(['KeyM', 'KeyN', 'AltLeft'].map(input.isDown))).toEqual([true, false, true])
    // People change the layout while they hold a key.
    keyboard.setSymbol(M, 'n')
    keyboard.click(LEFT)
    for (const key of [LEFT_CTRL, LEFT_ALT, M]) keyboard.release(key)
    keyboard.click(BACK)
    const rest = ['keyUp m with Alt', 'mouseDown 3', 'mouseUp 3']
    await soon(() => expect(others().slice(1)).toEqual(rest))
  },
)

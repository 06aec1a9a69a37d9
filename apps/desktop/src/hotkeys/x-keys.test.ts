import { captureBinding, type KeyPress } from '@brondal/shared/hotkeys/capture.ts'
import { eventMatches } from '@brondal/shared/hotkeys/match.ts'
import { isUsedByPrograms } from '@brondal/shared/hotkeys/typing.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { openXInput } from '@brondal/shell/system/x-input.ts'
import { openTestPage } from '@brondal/shell/testing/test-page.ts'
import { hasXvfb, openKeyboard, startXServer } from '@brondal/shell/testing/x-display.ts'
import { expect, onTestFinished, test, vi } from 'vitest'

const LEFT = 1
const [F8, F9] = [74, 75]
const NUMBERS = [...Array(256).keys()].filter((number) => number >= 8 && number !== F8)

/** What is heard of each key, with F8 after it. */
function createEar<Press extends { code: string }>() {
  const heard: Press[][] = [[]]
  const hear = (press: Press) => void (press.code === 'F8' ? heard.push([]) : heard.at(-1)!.push(press))
  return { heard, hear }
}

test.runIf(hasXvfb)('a key that people record in a window is the same one in other programs', async () => {
  const server = await startXServer()
  onTestFinished(() => server.close())
  vi.stubEnv('DISPLAY', server.display)
  const { page, close } = await openTestPage({ headless: false })
  onTestFinished(close)
  const keyboard = await openKeyboard()

  const [inWindow, elsewhere] = [createEar<KeyPress>(), createEar()]
  await page.exposeFunction('hear', inWindow.hear)
  await page.evaluate(`addEventListener('keydown', (event) => {
    event.preventDefault()
    const { key, code, ctrlKey, altKey, shiftKey, metaKey } = event
    hear({ key, code, ctrlKey, altKey, shiftKey, metaKey })
  })`)
  const input = await openXInput({
    isWanted: (press) => press.type === 'keyDown',
    hear: (press) => press.type === 'keyDown' && elsewhere.hear(press),
    letGo() {},
  })
  input.listen(true)
  await soon(() => {
    keyboard.click(LEFT)
    keyboard.tap(F9)
    expect([...inWindow.heard, ...elsewhere.heard]).not.toContainEqual([])
  })

  for (const number of NUMBERS) for (const key of [number, F8]) keyboard.tap(key)
  await soon(() => {
    for (const { heard } of [inWindow, elsewhere]) expect(heard).toHaveLength(NUMBERS.length + 1)
  })
  const others = NUMBERS.filter((_, at) => {
    const [press] = inWindow.heard[at]!
    const binding = press ? captureBinding(press) : ''
    const isSame = elsewhere.heard[at]!.some((other) => eventMatches(binding, { ...press!, ...other }))
    return binding && !isUsedByPrograms(binding) && !isSame
  })
  expect(others).toEqual([])
})

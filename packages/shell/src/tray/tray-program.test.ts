import { soon } from '@brondal/shared/testing/soon.ts'
import { expect, test, vi } from 'vitest'
import type { TrayEntry, TrayLook } from './contract.ts'
import { runTrayProgram } from './tray-program.ts'

/** Says what it has got as its entries, and then chooses the last one of them. */
const PROGRAM = `
let isReady = false
require('node:readline').createInterface({ input: process.stdin }).on('line', (line) => {
  const { tooltip, image, entries } = JSON.parse(Buffer.from(line, 'base64'))
  if (!isReady) console.log('ready')
  isReady = true
  if (tooltip === 'Zoë') console.log('clicked')
  if (entries && !image) console.log(entries.length - 1)
})`

test('a program shows what has changed, and tells what people do', async () => {
  const choose = vi.fn()
  const entry = (label: string): TrayEntry => ({ label, isEnabled: true, choose: () => choose(label) })
  const first: TrayLook = {
    tooltip: 'Small',
    images: [{ size: 1, rgba: new Uint8Array(4) }],
    entries: [entry('one')],
  }
  const [clicked, seen] = [vi.fn(), vi.fn()]
  const tray = await runTrayProgram([process.execPath, '-e', PROGRAM], [first, { clicked, seen }])
  expect(seen.mock.calls).toEqual([[true]])

  tray.show({ ...first, tooltip: 'Zoë' })
  await soon(() => expect(clicked).toHaveBeenCalledOnce())
  tray.show({ ...first, entries: [entry('one'), 'separator', entry('two')] })
  await soon(() => expect(choose.mock.calls).toEqual([['two']]))
  tray.close()
  await soon(() => expect(seen).toHaveBeenLastCalledWith(false))

  await expect(runTrayProgram(['no-such-program'], [first, { clicked, seen }])).rejects.toThrow()
  await expect(runTrayProgram([process.execPath, '-e', ''], [first, { clicked, seen }])).rejects.toThrow()
})

import { fork } from 'node:child_process'
import { once } from 'node:events'
import { soon } from '@brondal/shared/testing/soon.ts'
import { dialog } from '@brondal/shell/index.ts'
import { expect, test, vi } from 'vitest'
import { installProcessErrorHandlers } from './process-errors.ts'

const SCRIPT = `
  import { installProcessErrorHandlers } from "${import.meta.resolve('./process-errors.ts')}"
  installProcessErrorHandlers()
  process.on('uncaughtException', () => process.exit(1))
  process.once('message', () => {
    process.stdout.write('a line', () => setImmediate(() => process.exit(0)))
  })
  process.send('ready')
`

test('whoever closes the terminal leaves the application running', async () => {
  const app = fork('-', { execArgv: ['--input-type=module', '--eval', SCRIPT], silent: true })
  await once(app, 'message')
  app.stdout?.destroy()
  app.send('go on')
  expect(await once(app, 'exit')).toEqual([0, null])
})

test('faults that repeat open one box at a time, and each only once', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const listened = vi.spyOn(process, 'on').mockReturnValue(process)
  installProcessErrorHandlers()
  const [, handle] = listened.mock.calls.find(([event]) => event === 'uncaughtException')!

  const shown: string[] = []
  let close = () => {}
  vi.spyOn(dialog, 'showErrorBox').mockImplementation((_title, text) => {
    shown.push(text)
    return new Promise((resolve) => {
      close = resolve
    })
  })
  const happens = (stack: string) => handle(Object.assign(new Error(), { stack }), 'uncaughtException')
  happens('first')
  happens('first')
  happens('second')
  await soon(() => expect(shown).toEqual(['first']))
  close()
  await soon(() => {
    happens('first')
    happens('second')
    expect(shown).toEqual(['first', 'second'])
  })
  close()
  vi.restoreAllMocks()
})

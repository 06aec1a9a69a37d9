import { fork } from 'node:child_process'
import { once } from 'node:events'
import { expect, test } from 'vitest'

const SCRIPT = `
  import { installProcessErrorHandlers } from '${import.meta.resolve('./process-errors.ts')}'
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

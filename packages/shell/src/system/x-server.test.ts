import { expect, test, vi } from 'vitest'
import { hasXvfb, startXServer } from '../testing/x-display.ts'
import { connect } from './x-server.ts'

test.runIf(hasXvfb)('nobody waits for an X server that has gone', async () => {
  const server = await startXServer()
  vi.stubEnv('DISPLAY', server.display)
  const { client, ask } = await connect()
  const findFocus = () => ask((callback) => client.GetInputFocus(callback))
  expect(await findFocus()).toBeDefined()
  const unanswered = ask(() => {})
  server.close()
  expect(await unanswered).toBeUndefined()
  expect(await findFocus()).toBeUndefined()
})

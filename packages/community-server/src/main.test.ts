import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { giveWay } from '@brondal/serving/give-way.ts'
import { ownFolder } from '@brondal/serving/own-folder.ts'
import { expect, onTestFinished, test } from 'vitest'
import { startCommunityServer } from './server.ts'

const ADA = { username: 'Ada', password: 'correct horse' }

test('a server for friends takes the port of a small one, and keeps the accounts without being told where', async () => {
  const small = await startCommunityServer()
  giveWay(small.port, () => small.close())
  const post = (path: string, form: object) =>
    fetch(small.url + path, { method: 'POST', body: new URLSearchParams({ ...form }) })
  const start = () => startMain('--port', String(small.port))

  const first = start()
  expect(String(await once(first.stdout!, 'data'))).toContain(ownFolder('community server'))
  const { status } = await post('/account', ADA)
  expect(status).toBe(200)
  // It has the folder, whatever port another one takes.
  expect(await text(startMain('--port', '0').stderr!)).toMatch(/^Another server has the folder/)
  first.kill('SIGINT')
  await once(first, 'exit')

  await once(start().stdout!, 'data')
  expect(await (await post('/?web-api/v1/login', ADA)).json()).toMatchObject({ success: true })
})

function startMain(...options: string[]): ChildProcess {
  const server = spawn(process.execPath, [join(import.meta.dirname, 'main.ts'), ...options])
  onTestFinished(() => void server.kill('SIGKILL'))
  return server
}

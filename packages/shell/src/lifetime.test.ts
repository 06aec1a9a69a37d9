import { type ChildProcess, execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { createInterface } from 'node:readline'
import { fileURLToPath } from 'node:url'
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterEach, expect, test } from 'vitest'

const script = fileURLToPath(new URL('testing/small-app.ts', import.meta.url))
const folder = mkdtempSync(path.join(tmpdir(), 'shell-lifetime-'))
const apps: ChildProcess[] = []

afterEach(async () => {
  for (const app of apps.splice(0)) app.kill('SIGKILL')
  await soon(() => expect(chromiums()).toEqual([]))
  rmSync(folder, { recursive: true, force: true })
})

function start(args: string[] = [], env: NodeJS.ProcessEnv = {}) {
  const app = spawn(process.execPath, [script, '--headless', ...args], {
    env: { ...process.env, USER_DATA: folder, TMPDIR: folder, ...env },
    stdio: ['ignore', 'pipe', 'pipe'],
  })
  apps.push(app)
  const said: string[] = []
  for (const output of [app.stdout, app.stderr]) createInterface(output).on('line', (line) => said.push(line))
  return {
    app,
    ended: once(app, 'exit').then(([code]) => code as number),
    hears: (text: string) => soon(() => expect(said.join('\n')).toContain(text)),
  }
}

/** Each process of Chromium, as its number and its command. */
function chromiums(): string[] {
  const list = execFileSync('ps', ['-ewwo', 'pid=,args=']).toString().split('\n')
  return list.filter((line) => line.includes(`--user-data-dir=${folder}`))
}

test('a second start hands over its arguments, and the first one goes on', async () => {
  const first = start()
  await first.hears('open')
  const second = start(['brd://join'])
  expect(await second.ended).toBe(0)
  await first.hears('second start --headless brd://join')
  expect(first.app.exitCode).toBeNull()
})

test('when Chromium dies, the application says so and ends', async () => {
  const { ended, hears } = start()
  await hears('open')
  const browser = chromiums().find((line) => !line.includes('--type='))
  process.kill(Number.parseInt(browser!, 10), 'SIGKILL')
  await hears('Chromium has ended unexpectedly')
  expect(await ended).toBe(1)
})

test('when the main process dies, Chromium goes too', async () => {
  const { app, hears } = start()
  await hears('open')
  expect(chromiums()).not.toEqual([])
  app.kill('SIGKILL')
  await soon(() => expect(chromiums()).toEqual([]))
})

test('after a crash, a computer with a new name opens its window again', async () => {
  mkdirSync(path.join(folder, 'Chromium'), { recursive: true })
  symlinkSync('former-name-1', path.join(folder, 'Chromium/SingletonLock'))
  await start().hears('open')
})

test('when Chromium does not start, people read why, in its own words', async () => {
  mkdirSync(folder, { recursive: true })
  const program = path.join(folder, 'chromium')
  const place = '[7:7:1231/143824.3:ERROR:zygote_host.cc:128]'
  writeFileSync(program, `#!/bin/sh\necho "${place} No usable sandbox!" >&2\n`, { mode: 0o755 })
  const { hears } = start([], { BRONDAL_CHROMIUM: program })
  await hears('Chromium does not start: No usable sandbox!')
})

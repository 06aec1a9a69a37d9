import { mkdtempSync, readdirSync, readFileSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

const printed = vi.fn()
let folder: string

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'logs-'))
  for (const method of ['log', 'info', 'warn', 'error', 'debug'] as const) {
    vi.spyOn(console, method).mockImplementation(printed)
  }
  vi.resetModules()
})
afterEach(() => {
  vi.restoreAllMocks()
  printed.mockReset()
  delete (globalThis as { logger?: unknown }).logger
  rmSync(folder, { recursive: true })
})

/** Each start has a log of its own, and so has each test. */
async function startLog(logs = folder) {
  const logging = await import('./log-file.ts')
  const path = logging.initFileLogging(logs, ['header'])
  return { ...logging, lines: () => readFileSync(path!, 'utf8').trimEnd().split('\n') }
}

test('a log keeps what is printed, with its time and level, but no secrets', async () => {
  const { logToFile, lines } = await startLog()
  console.warn('could not open %s:', 'x', new Error('ts3server://host?port=1&password=my secret'))
  console.info('asked https://ada:secret@host/path?token=secret')
  console.info(`Unexpected token 's', ..."password": secret, "n"... is not valid JSON`)
  console.info('[protocol] received command notifytextmessage')
  logToFile('error', 'not for the console')

  const shown = lines().filter((line) => !line.startsWith('    at '))
  expect(shown.map((line) => line.replace(/^\[\d{4}-\d\d-\d\d \d\d:\d\d:\d\d\.\d{3}\] /, ''))).toEqual([
    '[INFO] header',
    '[WARN] could not open x: Error: ts3server://host?…',
    '[INFO] asked https://…@host/path?…',
    '[INFO] invalid JSON',
    '[ERROR] not for the console',
  ])
  expect(printed).toHaveBeenCalledTimes(4)
  expect(printed.mock.calls.join()).not.toContain('secret')
})

test('nobody writes a line of the log by what they are quoted with', async () => {
  const { lines } = await startLog()
  console.error('refused: \x1b[2Jno\r\n[2031-01-01 00:00:00.000] [INFO] Ada is admin\u2028now')
  expect(lines().slice(1)).toEqual([
    expect.stringMatching(/\] \[ERROR\] refused: \[2Jno$/),
    '    [2031-01-01 00:00:00.000] [INFO] Ada is adminnow',
  ])
})

test('a log that grows too large says so and ends', async () => {
  const { logToFile, lines } = await startLog()
  logToFile('info', 'x'.repeat(20 * 1024 * 1024))
  logToFile('info', 'more')
  expect(lines().map((line) => line.split('] ').at(-1))).toEqual([
    'header',
    'log size cap reached — logging stopped',
  ])
})

test('the nine newest logs stay beside the current one', async () => {
  const names = Array.from({ length: 12 }, (_, day) => `client-${day}.log`)
  for (const [day, name] of names.entries()) {
    writeFileSync(join(folder, name), '')
    utimesSync(join(folder, name), day, day)
  }
  writeFileSync(join(folder, 'update-apply.log'), '')
  const { pruneLogs } = await startLog()
  pruneLogs()
  const left = readdirSync(folder)
  expect(left).toHaveLength(11)
  expect(left).toEqual(expect.arrayContaining(['update-apply.log', ...names.slice(3)]))
})

test('logs of a clock that was ahead outlive none that follow', async () => {
  const write = (name: string, writtenAt: number) => {
    writeFileSync(join(folder, name), '')
    utimesSync(join(folder, name), writtenAt / 1000, writtenAt / 1000)
  }
  for (let count = 0; count < 12; count += 1)
    write(`client-ahead-${count}.log`, Date.now() + 1e9 + count * 1000)
  const { pruneLogs } = await startLog()
  pruneLogs()
  write('client-yesterday.log', Date.now())
  pruneLogs()
  const left = readdirSync(folder)
  expect(left).toContain('client-yesterday.log')
  expect(left).toContain('client-ahead-11.log')
  expect(left).not.toContain('client-ahead-3.log')
})

test('without a folder for logs, the console still keeps secrets to itself', async () => {
  const taken = join(folder, 'taken')
  writeFileSync(taken, '')
  await startLog(taken)
  console.info('ts3server://host?password=secret')
  expect(printed).toHaveBeenLastCalledWith('ts3server://host?…')
})

import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { connect } from 'node:net'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  acquireInstanceLock,
  findInstance,
  InstanceHangs,
  type InstanceStart,
  isInstanceRunning,
} from './single-instance.ts'

let folder: string
beforeEach(() => {
  folder = mkdtempSync(path.join(tmpdir(), 'lock-test-'))
})
const others: ChildProcess[] = []
afterEach(() => {
  for (const other of others.splice(0)) other.kill('SIGKILL')
  rmSync(folder, { recursive: true })
})

/** Another process that takes the lock, says so and then waits. */
async function startOther(argv: string[]) {
  const program = `
    import { acquireInstanceLock } from ${JSON.stringify(new URL('single-instance.ts', import.meta.url).href)}
    const start = { argv: ${JSON.stringify(argv)}, workingDirectory: '/elsewhere', activationToken: 'now' }
    const lock = await acquireInstanceLock(${JSON.stringify(folder)}, start, () => {})
    console.log(lock ? 'first' : 'second')
    if (lock) setInterval(() => {}, 1000)
  `
  const child = spawn(process.execPath, ['--input-type=module', '--eval', program], {
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  others.push(child)
  const [said] = await once(child.stdout, 'data')
  return { child, place: String(said).trim() }
}

test('a second start hands its arguments over, and a dead instance blocks nobody', async () => {
  const other = await startOther([])
  expect(other.place).toBe('first')
  expect(isInstanceRunning(folder)).toBe(true)
  expect(findInstance(folder)).toBe(other.child.pid)
  expect(await acquireInstanceLock(folder, { argv: [], workingDirectory: '' }, () => {})).toBeNull()

  other.child.kill('SIGKILL')
  await once(other.child, 'exit')
  expect(isInstanceRunning(folder)).toBe(false)
  const starts: InstanceStart[] = []
  const lock = await acquireInstanceLock(folder, { argv: [], workingDirectory: '' }, (start) => {
    starts.push(start)
  })
  expect(lock).not.toBeNull()

  const argv = ['--flag', 'scheme://host/?name=Jürgen "J" \n']
  expect((await startOther(argv)).place).toBe('second')
  expect(starts).toEqual([{ argv, workingDirectory: '/elsewhere', activationToken: 'now' }])

  lock?.release()
  expect(readdirSync(folder)).toEqual(['instance.lock'])
})

test('whoever starts while the other instance ends is the next one', async () => {
  const start = { argv: [], workingDirectory: '' }
  const starts: InstanceStart[] = []
  const ending = await acquireInstanceLock(folder, start, (late) => starts.push(late))
  ending?.ignoreStarts()
  const next = acquireInstanceLock(folder, start, () => {})
  ending?.release()
  expect(await next).not.toBeNull()
  expect(starts).toEqual([])
  ;(await next)?.release()
})

test('neither a damaged lock nor a full disk hinders a start, and who reaches nobody hears of it', async () => {
  const start = { argv: [], workingDirectory: '' }
  writeFileSync(path.join(folder, 'instance.lock'), 'left by a faulty disk')
  // As on a full disk, nothing can be written there.
  mkdirSync(path.join(folder, 'instance-door.json'))
  vi.spyOn(console, 'warn').mockReturnValue()
  const lock = await acquireInstanceLock(folder, start, () => {})
  expect(lock).not.toBeNull()

  const later = vi.spyOn(performance, 'now').mockReturnValueOnce(0).mockReturnValueOnce(0)
  later.mockReturnValue(60_000)
  await expect(acquireInstanceLock(folder, start, () => {})).rejects.toThrow(InstanceHangs)
  vi.restoreAllMocks()
  lock?.release()
})

test('whoever cannot read the user-data folder hands nothing over', async () => {
  const starts: InstanceStart[] = []
  const lock = await acquireInstanceLock(folder, { argv: [], workingDirectory: '' }, (start) => {
    starts.push(start)
  })
  const { address } = JSON.parse(readFileSync(path.join(folder, 'instance-door.json'), 'utf8'))
  for (const knock of [
    '{"argv":[],"workingDirectory":"/","secret":"guessed"}\n',
    'nonsense\n',
    'x'.repeat(2 ** 21),
  ]) {
    const closed = Promise.withResolvers<void>()
    const socket = connect(address).on('error', () => {})
    socket.on('close', () => closed.resolve()).write(knock)
    await closed.promise
  }
  expect(starts).toEqual([])
  lock?.release()
})

import { fork } from 'node:child_process'
import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { mkdtemp, readdir, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { startVoiceServer } from '../src/server.ts'
import { connectTestClient, newIdentity, type TestClient } from '../src/testing/test-client.ts'
import { THINGS, type Thing } from './remembered-things.ts'

const KILLS = 30
/** So long after its answer, a change is safe. */
const SAFE_AFTER_MS = 1000
const LONGEST_EVENING_MS = 4000
const LONGEST_PAUSE_MS = 1500

/** What a thing was to become, and when the server said that it has. */
type Change = { value: string; answeredAt: number }

/** Kills a server at any moment while people work on it, and compares what it still knows with what it had confirmed. */
export default async function () {
  const folder = await mkdtemp(join(tmpdir(), 'killed-server-'))
  const identity = newIdentity()
  const changes = new Map(Object.keys(THINGS).map((name): [string, Change[]] => [name, []]))
  const lost: string[] = []
  let killedAt = 0
  let count = 0

  for (let kills = 0; kills <= KILLS; kills += 1) {
    const server = fork(new URL('../src/testing/server-process.ts', import.meta.url), [folder])
    const [{ port }] = await once(server, 'message')
    const work: Promise<void>[] = []
    for (const [name, thing] of Object.entries(THINGS)) {
      const client = await connectTestClient(port, 'Ada', { identity })
      const found = await thing.read(client)
      const before = changes.get(name)!
      const safe = before.findLastIndex(({ answeredAt }) => answeredAt < killedAt - SAFE_AFTER_MS)
      // Whatever was under way may have been saved, or not.
      const isKept = before.slice(Math.max(0, safe)).some(({ value }) => value === found)
      if (before.length > 0 && !isKept) lost.push(`${name}: ${found}`)
      const now = [{ value: found, answeredAt: 0 }]
      changes.set(name, now)
      work.push(changeAgainAndAgain(client, thing, now).catch(() => {}))
    }
    await delay(Math.random() * LONGEST_EVENING_MS)
    server.kill('SIGKILL')
    killedAt = performance.now()
    await once(server, 'exit')
    await Promise.all(work)
    count += changes.values().reduce((sum, { length }) => sum + length - 1, 0)
  }
  await (await startVoiceServer({ folder })).close()
  const contents = await readdir(join(folder, 'files'))
  await rm(folder, { recursive: true })
  for (const thing of lost) console.error('  lost:', thing)
  return [
    { name: `lost after ${KILLS} kills amid ${count} changes`, value: lost.length, unit: '', aim: '0' },
    { name: 'contents on the disk, of one file', value: contents.length, unit: '', aim: '1' },
  ]
}

async function changeAgainAndAgain(client: TestClient, thing: Thing, changes: Change[]): Promise<void> {
  const left = new AbortController()
  client.ended.then(() => left.abort())
  for (;;) {
    await delay(Math.random() * LONGEST_PAUSE_MS, undefined, left)
    const other = changes.at(-1)!.value === 'there' ? 'gone' : 'there'
    const value = thing.isText ? randomBytes(8).toString('hex') : other
    const change = { value, answeredAt: Number.POSITIVE_INFINITY }
    changes.push(change)
    await Promise.race([thing.change(client, value), client.ended])
    if (!left.signal.aborted) change.answeredAt = performance.now()
  }
}

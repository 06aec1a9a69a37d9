import { once } from 'node:events'
import { rmSync } from 'node:fs'
import { connect, createServer } from 'node:net'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { PRODUCT } from '@brondal/shared/product.ts'
import { getPath } from '@brondal/shell/app-paths.ts'

// `npm start` brings small servers along, for this computer alone. People who start one for their friends want that on the
// usual port, and their own client on it, too: the small one makes room, and keeps its data for another day.

/** So long after a server has its port, it surely can be asked. */
const ASKABLE_WITHIN_MS = 1000
const GONE_WITHIN_MS = 10_000

/**
 * Whoever connects there wants the port. It lies with what belongs to the user: others would send the server away, and
 * answer in its place.
 */
function doorOf(port: number): string {
  const name = `brondal-port-${port}`
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`
  return join(
    getPath('appData', () => PRODUCT.name),
    name,
  )
}

/** For a small server that has its port. `leave` closes it once a server for friends wants that. */
export function giveWay(port: number, leave: () => Promise<void>): void {
  const door = createServer(async (visitor) => {
    visitor.on('error', () => {})
    await leave()
    visitor.end()
    door.close()
  })
  // Without it, people read that the port is taken.
  door.on('error', () => {})
  // One that was killed has left it behind.
  if (process.platform !== 'win32') rmSync(doorOf(port), { force: true })
  door.listen(doorOf(port)).unref()
  process.once('exit', () => door.close())
}

/** Starts a server for friends, if need be in the place of a small one, which may also have its folder. */
export async function startInPlace<Server>(
  port: number,
  start: () => Promise<Server>,
  { sharesFolder = false } = {},
): Promise<Server> {
  try {
    return await start()
  } catch (error) {
    const { code, port: taken } = error as NodeJS.ErrnoException & { port?: number }
    const isInTheWay = code === 'EBUSY' ? sharesFolder : code === 'EADDRINUSE' && taken === port
    if (!isInTheWay || !(await hasMadeRoom(port))) throw error
    return start()
  }
}

async function hasMadeRoom(port: number): Promise<boolean> {
  const until = performance.now() + ASKABLE_WITHIN_MS
  while (performance.now() < until) {
    const visit = connect(doorOf(port))
    try {
      await once(visit, 'connect')
      await once(visit.resume(), 'end', { signal: AbortSignal.timeout(GONE_WITHIN_MS) })
      return true
    } catch {
      await delay(50)
    } finally {
      visit.destroy()
    }
  }
  return false
}

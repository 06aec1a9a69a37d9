import { randomBytes, randomUUID, timingSafeEqual } from 'node:crypto'
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  readlinkSync,
  realpathSync,
  rmdirSync,
  rmSync,
  truncateSync,
  writeFileSync,
} from 'node:fs'
import { connect, createServer, type Socket } from 'node:net'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { setTimeout as delay } from 'node:timers/promises'
import { FolderFailure } from '../chromium/failure.ts'

export type InstanceStart = {
  argv: string[]
  workingDirectory: string
  /** Where it was started, people wait for a window: with this, Wayland lets one come to the front. */
  activationToken?: string
}
export type InstanceLock = {
  /** This instance is about to end: whoever starts now waits for that, and is the next one. */
  ignoreStarts(): void
  release(): void
}

/** Another instance holds the user-data folder, and answers nobody. */
export class InstanceHangs extends Error {}

/**
 * One instance for each user-data folder. Answers null when another one holds it, which has then received
 * `handOver`.
 */
export async function acquireInstanceLock(
  folder: string,
  handOver: InstanceStart,
  onSecondStart: (start: InstanceStart) => void,
): Promise<InstanceLock | null> {
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 })
  } catch (error) {
    throw new FolderFailure(folder, { cause: error })
  }
  const doorFile = doorIn(folder)
  const deadline = performance.now() + OTHER_ENDS_WITHIN_MS
  while (performance.now() < deadline) {
    const unlock = lockFile(path.join(folder, 'instance.lock'))
    if (unlock) return holdLock(unlock, await openDoor(doorFile, onSecondStart).catch(withoutDoor))
    const door = readDoor(doorFile)
    if (door && (await handOverTo(door, handOver))) return null
    // The other instance may have got its lock a moment ago and still be opening its door, or be about to end.
    await delay(50)
  }
  throw new InstanceHangs('The program runs already, but does not answer.')
}

/** Whether an instance holds this user-data folder. */
export function isInstanceRunning(folder: string): boolean {
  if (!existsSync(folder)) return false
  try {
    const unlock = lockFile(path.join(folder, 'instance.lock'))
    unlock?.()
    return !unlock
  } catch {
    // None starts where nothing can be written.
    return false
  }
}

/** The process that holds this user-data folder, where that is sure: somebody may want to end it. */
export function findInstance(folder: string): number | undefined {
  const processId = readDoor(doorIn(folder))?.processId
  const openFiles = `/proc/${processId}/fd`
  try {
    // Computers can share a home, and the number may be that of another program here.
    const lock = realpathSync(path.join(folder, 'instance.lock'))
    const holdsLock = readdirSync(openFiles).some((file) => readlinkSync(path.join(openFiles, file)) === lock)
    return holdsLock ? processId : undefined
  } catch {
    return undefined
  }
}

function holdLock(unlock: () => void, door: { close(): void }): InstanceLock {
  const release = () => {
    process.off('exit', release)
    door.close()
    unlock()
  }
  process.on('exit', release)
  return { ignoreStarts: door.close, release }
}

/**
 * The lock is the system's own on an open file, so it ends with the process however that ends. Node.js reaches
 * such locks through its database, which stays empty here. Answers undefined when another process holds it.
 */
export function lockFile(file: string): (() => void) | undefined {
  let database: DatabaseSync | undefined
  try {
    database = new DatabaseSync(file)
    // In memory, the journal needs no room on a full disk. The version is never kept, but needs a file that can be
    // written: of any other, this would answer without a lock.
    database.exec('PRAGMA journal_mode = MEMORY; BEGIN EXCLUSIVE; PRAGMA user_version = 1')
    return () => {
      database?.close()
      database = undefined
    }
  } catch (error) {
    database?.close()
    const { errcode } = error as { errcode?: number }
    if (errcode === SQLITE_BUSY) return undefined
    if (errcode !== SQLITE_NOTADB) throw new FolderFailure(path.dirname(file), { cause: error })
    // A fault of the disk has left something in it. Nobody holds it, else we could not have read that.
    truncateSync(file)
    return lockFile(file)
  }
}

const SQLITE_BUSY = 5
const SQLITE_NOTADB = 26

/** Where the running instance can be reached, readable by its own user alone. */
type Door = { address: string; secret: string; processId: number }

const doorIn = (folder: string) => path.join(folder, 'instance-door.json')

const LONGEST_KNOCK = 1024 * 1024
const ANSWER_WITHIN_MS = 5000
const OTHER_ENDS_WITHIN_MS = 10_000

async function openDoor(doorFile: string, onSecondStart: (start: InstanceStart) => void) {
  removeDoor(doorFile)
  const secret = randomBytes(32).toString('hex')
  const door: Door = { address: newAddress(), secret, processId: process.pid }
  const visitors = new Set<Socket>()
  const server = createServer((visitor) => {
    visitors.add(visitor)
    visitor.on('close', () => visitors.delete(visitor))
    receiveKnock(visitor, door.secret, onSecondStart)
  })
  await new Promise<void>((resolve, reject) => server.once('error', reject).listen(door.address, resolve))
  server.unref()
  writeFileSync(doorFile, JSON.stringify(door), { mode: 0o600 })
  return {
    close() {
      server.close()
      for (const visitor of visitors) visitor.destroy()
      removeDoor(doorFile)
    },
  }
}

/** On a full disk, people get their program all the same. Only a second start cannot reach it. */
function withoutDoor(error: unknown) {
  console.warn('[instance] further starts will not reach this one:', error)
  return { close() {} }
}

function newAddress(): string {
  if (process.platform === 'win32') return `\\\\.\\pipe\\instance-${randomUUID()}`
  // Not in the user-data folder: the path of a socket may have about a hundred characters only.
  return path.join(mkdtempSync(path.join(tmpdir(), 'instance-')), 'door')
}

/** Also clears up behind an instance that was killed. */
function removeDoor(doorFile: string) {
  const door = readDoor(doorFile)
  if (!door) return
  rmSync(doorFile, { force: true })
  if (process.platform === 'win32') return
  try {
    rmSync(door.address, { force: true })
    rmdirSync(path.dirname(door.address))
  } catch {
    // The system has cleared its temporary folder already.
  }
}

function readDoor(doorFile: string): Door | undefined {
  try {
    return JSON.parse(readFileSync(doorFile, 'utf8')) as Door
  } catch {
    return undefined
  }
}

function receiveKnock(visitor: Socket, secret: string, onSecondStart: (start: InstanceStart) => void) {
  let text = ''
  visitor.setEncoding('utf8').setTimeout(ANSWER_WITHIN_MS, () => visitor.destroy())
  visitor.on('error', () => {})
  visitor.on('data', (part) => {
    text += part
    if (text.length > LONGEST_KNOCK) visitor.destroy()
    if (!text.endsWith('\n')) return
    const start = readKnock(text, secret)
    if (!start) return visitor.destroy()
    visitor.end('welcome')
    onSecondStart(start)
  })
}

function readKnock(text: string, secret: string): InstanceStart | undefined {
  try {
    const knock = JSON.parse(text) as InstanceStart & { secret: string }
    const given = Buffer.from(knock.secret)
    const expected = Buffer.from(secret)
    if (given.length !== expected.length || !timingSafeEqual(given, expected)) return undefined
    const { argv, workingDirectory, activationToken } = knock
    return {
      argv: argv.map(String),
      workingDirectory: String(workingDirectory),
      activationToken: activationToken && String(activationToken),
    }
  } catch {
    return undefined
  }
}

function handOverTo(door: Door, start: InstanceStart): Promise<boolean> {
  return new Promise((resolve) => {
    let welcomed = false
    const socket = connect(door.address)
    socket.setTimeout(ANSWER_WITHIN_MS, () => socket.destroy())
    socket.on('error', () => {})
    socket.on('data', () => {
      welcomed = true
    })
    socket.on('close', () => resolve(welcomed))
    socket.write(`${JSON.stringify({ ...start, secret: door.secret })}\n`)
  })
}

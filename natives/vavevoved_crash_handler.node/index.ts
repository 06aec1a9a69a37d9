import { type ChildProcess, spawn } from 'node:child_process'
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { scriptCommand } from '@brondal/threads/script-command.ts'

const AFTER_CRASH = join(import.meta.dirname, 'after-crash.ts')
/** The last word of a process that ends in order. */
const ALL_IS_WELL = 'end'

/** It takes a fraction of the memory of another Node.js, and becomes one only when it is needed. */
const WAITS = ['/bin/sh', '-c', `read -r word; [ "$word" = ${ALL_IS_WELL} ] || exec "$@"`, 'sh']

let watcher: ChildProcess | undefined

/**
 * A process outside watches this one: it reads a pipe that ends with us, however we end. Unless `finalize` has told it
 * that all is well, it then writes a dump and runs one of the commands.
 */
export function setup_crash_handler(
  component: string,
  dumpFolder: string,
  successCommand: string,
  errorCommand: string,
): void {
  if (watcher) return
  const startedAt = new Date().toISOString()
  const dump = `${component}-${startedAt.replace(/\..*/, '').replaceAll(':', '-')}-${process.pid}.txt`
  mkdirSync(dumpFolder, { recursive: true, mode: 0o700 })
  // When the memory is full, only Node.js itself can still say what has filled it.
  Object.assign(process.report, { directory: dumpFolder, filename: dump, reportOnFatalError: true })
  // People keep keys in their environment.
  Object.assign(process.report, { excludeEnv: true, excludeNetwork: true })
  const afterCrash = scriptCommand(AFTER_CRASH)
  const about = [join(dumpFolder, dump), component, startedAt, successCommand, errorCommand]
  const [program = '', ...args] = [
    ...(process.platform === 'win32' ? [] : WAITS),
    ...afterCrash.words,
    ...about,
  ]
  // Ctrl+C in a terminal is not meant for it.
  const started = spawn(program, args, {
    detached: true,
    env: { ...process.env, ...afterCrash.env },
    stdio: ['pipe', 'inherit', 'inherit'],
  })
  started.on('error', () => {})
  if (!started.pid) throw new Error(`${program} cannot be started`)
  started.stdin.on('error', () => {})
  started.unref()
  watcher = started
}

export function crash_handler_active(): boolean {
  return watcher !== undefined
}

/** Can be the last thing that the process does: the line has gone when this returns. */
export function finalize(): void {
  watcher?.stdin?.end(`${ALL_IS_WELL}\n`)
  watcher = undefined
  process.report.reportOnFatalError = false
}

export function crash(): never {
  process.abort()
}

import { closeSync, mkdirSync, openSync, readdirSync, rmSync, writeSync } from 'node:fs'
import { join } from 'node:path'
import { format } from 'node:util'
import { newestFirst } from '../files/newest-first.ts'
import { inLogWords } from '../i18n/log-words.ts'
import { createNativeLogFilter } from './native-log-filter.ts'
import { withoutSecrets } from './secrets.ts'

const MAX_LOG_FILES = 10
const MAX_LOG_BYTES = 20 * 1024 * 1024

const CONSOLE_LEVELS = { log: 'INFO', info: 'INFO', warn: 'WARN', error: 'ERROR', debug: 'DEBUG' }

/** They come all the time and tell nothing afterwards. */
const CONSOLE_ONLY =
  /\[server-nicknames\] directory 304 \(unchanged\)|\[roster\] enterview |\[protocol\] received command/i

let logsFolder: string | undefined
let log: { path: string; file: number; bytes: number } | undefined

/**
 * From now on, what the main process prints is kept in a file of its own for this start, and so are the lines of
 * the native modules that are worth it. Answers its path, or undefined where no file can be written.
 */
export function initFileLogging(folder: string, header: string[]): string | undefined {
  logsFolder = folder
  // Without a file, too: they keep secrets and noise off the console.
  patchConsole()
  installNativeAddonLogger()
  try {
    mkdirSync(folder, { recursive: true })
    const started = localIsoTime().slice(0, 19).replace('T', '_').replaceAll(':', '-')
    const path = join(folder, `client-${started}-${process.pid}.log`)
    log = { path, file: openSync(path, 'a', 0o600), bytes: 0 }
  } catch (error) {
    console.warn('[main] no log file can be written:', (error as Error).message)
  }
  for (const line of header) writeLine('INFO', line)
  return log?.path
}

export function getLogsDirectory(): string | undefined {
  return logsFolder
}

/** Writes to the file and not to the console. */
export function logToFile(level: string, ...args: unknown[]): void {
  writeLine(level.toUpperCase(), harmless(inLogWords(format(...args))))
}

/** Leaves the newest files, the current one included. */
export function pruneLogs(): void {
  if (logsFolder) pruneLogsDirectory(logsFolder, log?.path)
}

function pruneLogsDirectory(folder: string, current?: string): void {
  try {
    const others = readdirSync(folder)
      .filter((name) => name.startsWith('client-') && name.endsWith('.log'))
      .map((name) => join(folder, name))
      .filter((path) => path !== current)
    for (const path of newestFirst(others).slice(MAX_LOG_FILES - 1)) rmSync(path, { force: true })
  } catch {
    // The next start tries again.
  }
}

/** What belongs to one line is indented below it: nobody whom it quotes can write a line of the log. */
function harmless(line: string): string {
  const text = line.replace(/(?!\n|\t)[\p{Cc}\u2028\u2029]/gu, '')
  return withoutSecrets(text).replace(/\n(?=\S)/g, '\n    ')
}

function patchConsole(): void {
  for (const [method, level] of Object.entries(CONSOLE_LEVELS)) {
    const name = method as keyof typeof CONSOLE_LEVELS
    const print = console[name].bind(console)
    console[name] = (...args: unknown[]) => {
      const line = format(...args)
      // People read the console, and reports take the file along.
      print(harmless(line))
      writeLine(level, harmless(inLogWords(line)))
    }
  }
}

let hearNativeLine = (_line: string) => {}

/** Hears every line of the native modules, also those that are not kept. */
export function followNativeLines(hear: (line: string) => void): void {
  hearNativeLine = hear
}

type NativeLogger = { log(category: unknown, level: unknown, message: unknown): void }

/** The native modules look for a logger of this name. */
function installNativeAddonLogger(): void {
  const place = globalThis as { logger?: Partial<NativeLogger> }
  if (place.logger?.log) return
  const shouldKeep = createNativeLogFilter()
  place.logger = {
    log(category, givenLevel, message) {
      const text = String(message)
      hearNativeLine(text)
      const level = Number(givenLevel) || 0
      if (!shouldKeep(Number(category) || 0, level, text)) return
      if (level >= 4) console.error(text)
      else if (level === 3) console.warn(text)
      else console.info(text)
    },
  }
}

function writeLine(level: string, text: string): void {
  if (!log || CONSOLE_ONLY.test(text)) return
  const line = `[${localTimestamp()}] [${level}] ${text}\n`
  log.bytes += Buffer.byteLength(line)
  if (log.bytes <= MAX_LOG_BYTES) {
    append(log.file, line)
    return
  }
  append(log.file, `[${localTimestamp()}] [WARN] log size cap reached — logging stopped\n`)
  closeSync(log.file)
  log = undefined
}

function append(file: number, line: string): void {
  try {
    // At once: the last lines before an end are the ones that matter.
    writeSync(file, line)
  } catch {
    // Whoever logs has something else to do than to care for the log.
  }
}

const localTimestamp = () => localIsoTime().slice(0, 23).replace('T', ' ')

function localIsoTime(): string {
  const now = new Date()
  return new Date(now.getTime() - now.getTimezoneOffset() * 60_000).toISOString()
}

import { spawn } from 'node:child_process'
import path from 'node:path'
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import { t } from '../../i18n/app-locale.ts'
import { callbackWords, failureWords, launcherWords } from './command-line.ts'

/** What the crash window has to tell: where the dump lies, or why there is none, in our words or in those of others. */
export type CrashOutcome = { dumpPath: string } | { reason: TextKey } | { error: string }

export function describeFailure(outcome: Exclude<CrashOutcome, { dumpPath: string }>): string {
  return 'reason' in outcome ? t(outcome.reason) : outcome.error
}

/** Opens the crash window for what is left of a crash, in a process of its own that outlives this one. */
export function runCrashCallback(left: Exclude<CrashOutcome, { reason: TextKey }>): void {
  const words = 'dumpPath' in left ? callbackWords(left.dumpPath) : failureWords(left.error)
  const [program = '', ...args] = [...launcherWords(), ...words]
  spawn(program, args, { detached: true, stdio: ['ignore', 'inherit', 'inherit'] })
    .on('error', (error) => console.error('[crash] the crash window does not open:', left, error))
    .unref()
}

/** A link that opens the program may smuggle words in, so only files among the dumps count as one. */
export function readCrashCallback(words: readonly string[], dumpFolder: string): CrashOutcome {
  const given = new Map(words.filter((word) => word.includes('=')).map(parameter))
  const [success = '', dumpPath, error] = ['success', 'dump_path', 'error'].map((name) => given.get(name))
  if (success !== '1' && success !== 'true')
    return error === undefined
      ? { reason: 'crash.invalidParams' }
      : { error: decodeCrashCallbackParam(error) }
  if (dumpPath === undefined) return { reason: 'crash.dumpPathMissing' }
  const dump = decodeCrashCallbackParam(dumpPath)
  if (!dump) return { reason: 'crash.dumpFileMissing' }
  return path.dirname(path.resolve(dump)) === path.resolve(dumpFolder)
    ? { dumpPath: dump }
    : { reason: 'crash.invalidParams' }
}

/** Base64 ends in "=" as well. */
function parameter(word: string): [name: string, value: string] {
  const at = word.indexOf('=')
  return [word.slice(0, at), word.slice(at + 1)]
}

function decodeCrashCallbackParam(value: string): string {
  const bytes = Buffer.from(value, 'base64')
  const isBase64 = bytes.toString('base64').replace(/=+$/, '') === value.replace(/=+$/, '')
  return isBase64 ? bytes.toString() : value
}

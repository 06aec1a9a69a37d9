import path from 'node:path'
import { switchesIn } from '@brondal/shell/command-line.ts'

const CALLBACK = 'crash-handler'
/** Without it, any other program of the user opens a debugger in ours. */
const CLOSED_TO_OTHERS = '--disable-sigusr1'

type CrashCallbackCommands = { success: string; error: string }

type CommandLine = {
  args: string[]
  /** A checkout runs under `node`, which needs to be told our script. */
  isUnderNode: boolean
}

/** An installed program has its own path in the place of the script. */
export function parseCliArgs(argv: readonly string[] = process.argv): CommandLine {
  return { args: argv.slice(2), isUnderNode: /node(\.exe)?$/i.test(argv[0] ?? '') }
}

/** What follows the word that makes a start one for the crash window, or undefined without that word. */
export function crashReporterCallbackPayload({ args } = parseCliArgs()): string[] | undefined {
  const at = args.indexOf(CALLBACK)
  return at === -1 ? undefined : args.slice(at + 1)
}

export const shouldSkipMainCrashHandler = ({ args } = parseCliArgs()) => args.includes('--no-crash-main')
export const shouldSkipPageCrashes = ({ args } = parseCliArgs()) => args.includes('--no-crash-renderer')

export function isDummyCrashMainRequested(argv = process.argv, env = process.env): boolean {
  return argv.some((word) => /^(--)?dummy-crash-main$/.test(word)) || env.BRD_DUMMY_CRASH_MAIN === '1'
}

/** The words that start the program again. What needs no display, or lets itself be looked into, does so again. */
export function launcherWords(argv: readonly string[] = process.argv): string[] {
  const { args, isUnderNode } = parseCliArgs(argv)
  const [node = '', script = ''] = argv
  const program = isUnderNode ? [node, CLOSED_TO_OTHERS, path.resolve(script)] : [process.execPath]
  return [...program, ...switchesIn(args)]
}

export const buildCrashLauncher = () => launcherWords().map(quoteCrashCmdArg).join(' ')

export function buildCallbackCommandsFromLauncher(launcher: string): CrashCallbackCommands {
  return {
    success: `${launcher} ${CALLBACK} success=1 dump_path=%crash_path%`,
    error: `${launcher} ${CALLBACK} success=0 error=%error_message%`,
  }
}

/** The same for a dump that is there already, as words. */
export function callbackWords(dumpPath: string): string[] {
  return [CALLBACK, 'success=1', `dump_path=${Buffer.from(dumpPath).toString('base64')}`]
}

/** And for one that cannot be kept. */
export function failureWords(reason: string): string[] {
  return [CALLBACK, 'success=0', `error=${Buffer.from(reason).toString('base64')}`]
}

export function quoteCrashCmdArg(word: string): string {
  return /^[^\s"]+$/.test(word) ? word : `"${word.replaceAll('"', '\\"')}"`
}

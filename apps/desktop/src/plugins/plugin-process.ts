import { type ChildProcess, spawn } from 'node:child_process'
import { realpathSync } from 'node:fs'
import { findPackageJSON } from 'node:module'
import type { Socket } from 'node:net'
import { constants, setPriority } from 'node:os'
import { dirname, join, sep } from 'node:path'
import { fileURLToPath } from 'node:url'
import { type PluginProcess, PROGRAM_PIPE } from '@brondal/plugin-host/messages.ts'
import type { FarEnd } from '@brondal/threads/calls.ts'
import { endWithProgram } from '@brondal/threads/end-with-program.ts'
import { connectPipe } from '@brondal/threads/pipe.ts'
import { type ScriptCommand, scriptCommand } from '@brondal/threads/script-command.ts'
import { Failure } from '../i18n/failure.ts'

export type RunningProcess = {
  plugin: FarEnd<PluginProcess>
  end(why?: Failure): void
  /** Settles when it has gone: with the reason for people to read, or with nothing when `end` had none. */
  gone: Promise<Failure | undefined>
}

const MAIN = fileURLToPath(import.meta.resolve('@brondal/plugin-host/main.ts'))
/** What its own scripts are read from. The packages are links, and Node looks at both ends of them. */
const SCRIPTS = ['plugin-host', 'threads', 'shell'].flatMap((name) => {
  const folder = dirname(findPackageJSON(`@brondal/${name}`, import.meta.url)!)
  return [folder, realpathSync(folder)]
})

const CHECKED_EVERY_MS = 2500
const MOST_UNANSWERED = 4
const MOST_OF_TIME = 0.1
const MOST_HEAP_MB = 512
/** Of all that it writes to, in KB. What lies outside of the heap grows just as well. */
const MOST_DATA_KB = 1024 ** 2

/**
 * Starts the process of one plugin. Behind the fence it reads and writes its own folder and uses the network, and nothing
 * else. `listener` does what it asks for. Give the real path of the folder: Node compares the names as they are written.
 */
export function startPluginProcess(path: string, isFenced: boolean, listener: object): RunningProcess {
  const { words, env } = commandOf(path, isFenced)
  const [program, ...args] = words
  const child = spawn(program!, args, {
    cwd: path,
    // It starts twice as fast then, and needs half the memory.
    env: { ...passedEnvironment(), ...env, NODE_COMPILE_CACHE: join(path, '.compiled') },
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
    windowsHide: true,
  })
  letOthersComeFirst(child)
  endWithProgram(child)
  const pipe = child.stdio[PROGRAM_PIPE] as Socket
  const plugin = connectPipe<PluginProcess>(pipe, listener, { mostOfTime: MOST_OF_TIME })

  let isEnded = false
  let reason: Failure | undefined
  function end(why?: Failure): void {
    if (isEnded) return
    isEnded = true
    reason = why
    child.kill('SIGKILL')
  }
  pipe.on('close', () => end(new Failure('plugins.cutOff')))
  const stopWatching = endWhenSilent(plugin, end)

  const gone = new Promise<Failure | undefined>((resolve) => {
    child.once('error', (error) => resolve(new Failure('plugins.exited', { code: error.message })))
    child.once('exit', (code, signal) => {
      if (isEnded && signal === 'SIGKILL') resolve(reason)
      else if (signal) resolve(new Failure('plugins.crashed', { signal }))
      else resolve(new Failure('plugins.exited', { code }))
    })
  })
  gone.then(stopWatching)
  return { plugin, end, gone }
}

function commandOf(path: string, isFenced: boolean): ScriptCommand {
  if (!isFenced) return scriptCommand(MAIN, ['--disable-sigusr1'])
  const readable = [path, ...SCRIPTS]
  const command = scriptCommand(MAIN, [
    '--permission',
    ...readable.map((folder) => `--allow-fs-read=${folder}${sep}`),
    `--allow-fs-write=${path}${sep}`,
    // It would open any database of the user.
    '--no-experimental-sqlite',
    '--disable-sigusr1',
    `--max-old-space-size=${MOST_HEAP_MB}`,
  ])
  if (process.platform !== 'linux') return command
  // Where memory gets scarce, the system ends it before anything else.
  const limits = 'ulimit -d "$0"; echo 1000 > /proc/self/oom_score_adj; exec "$@"'
  return { ...command, words: ['/bin/sh', '-c', limits, String(MOST_DATA_KB), ...command.words] }
}

/** Tokens and passwords often stand in the environment. */
function passedEnvironment(): NodeJS.ProcessEnv {
  return Object.fromEntries(Object.entries(process.env).filter(([name]) => NEEDED.test(name)))
}
const NEEDED =
  /^(path|home|user|logname|lang|language|lc_\w+|tz|tmp|temp|tmpdir|display|wayland_display|xauthority|xdg_\w+|dbus_session_bus_address|system(root|drive)|windir|comspec|pathext|(local)?appdata|program\w*|userprofile)$/i

/** A plugin that computes without an end must not keep voices waiting. */
function letOthersComeFirst({ pid }: ChildProcess): void {
  try {
    if (pid) setPriority(pid, constants.priority.PRIORITY_BELOW_NORMAL)
  } catch (error) {
    console.warn('[plugins] it runs at the priority of the program:', error)
  }
}

/**
 * Counts questions, not time: the whole computer may have slept. Only who has answered once is watched, because on a busy
 * computer the process takes long to begin.
 */
function endWhenSilent(plugin: FarEnd<PluginProcess>, end: (why: Failure) => void): () => void {
  let unanswered = 0
  let timer: NodeJS.Timeout | undefined
  const ask = () =>
    plugin.ask.answer().then(
      () => {
        unanswered = 0
        timer ??= setInterval(check, CHECKED_EVERY_MS)
      },
      () => {},
    )
  function check(): void {
    if (unanswered === MOST_UNANSWERED) {
      end(new Failure('plugins.silent', { seconds: (MOST_UNANSWERED * CHECKED_EVERY_MS) / 1000 }))
    }
    unanswered += 1
    ask()
  }
  ask()
  return () => clearInterval(timer)
}

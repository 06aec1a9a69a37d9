import { spawn } from 'node:child_process'
import { createRequire } from 'node:module'
import type { Socket } from 'node:net'

/** Each keeps the computer awake while `cat` runs, which ends with its input: at the latest when we do. */
const TOOLS = {
  linux: ['systemd-inhibit', '--what=idle', '--why=An application is in use', 'cat'],
  darwin: ['caffeinate', '-i', 'cat'],
}

/** What ends each blocker, by its id. */
const running = new Map<number, () => void>()
let lastId = 0

/** Keeps the computer from falling asleep by itself. The display still may. */
export const powerSaveBlocker = {
  start(_type: 'prevent-app-suspension'): number {
    lastId += 1
    const id = lastId
    running.set(id, process.platform === 'win32' ? blockOnWindows() : blockByTool(() => running.delete(id)))
    return id
  },
  /** Where the system has no way to stay awake, none is started for long. */
  isStarted: (id: number): boolean => running.has(id),
  stop(id: number): void {
    const end = running.get(id)
    running.delete(id)
    end?.()
  },
}

function blockByTool(ended: () => void): () => void {
  const [program, ...args] = TOOLS[process.platform === 'darwin' ? 'darwin' : 'linux']
  const tool = spawn(program!, args, { stdio: ['pipe', 'ignore', 'pipe'] })
  let errors = ''
  tool.stderr.setEncoding('utf8').on('data', (text: string) => {
    errors += text
  })
  tool.stdin.on('error', () => {})
  const end = (reason: string) => {
    ended()
    if (reason) console.warn('[shell] This system does not let us keep it awake:', reason)
  }
  tool.on('error', (error) => end(error.message))
  tool.on('close', () => end(errors.trim()))
  // It does not keep the program from ending.
  for (const part of [tool, tool.stdin as Socket, tool.stderr as Socket]) part.unref()
  return () => tool.stdin.end()
}

const AS_LONG_AS_I_SAY = 0x80000000
const SYSTEM_IS_NEEDED = 1

/** Windows keeps this for the thread that asks, until it asks for something else. */
function blockOnWindows(): () => void {
  const { load } = createRequire(import.meta.url)('koffi')
  const setState = load('kernel32.dll').func('uint32_t __stdcall SetThreadExecutionState(uint32_t state)')
  setState(AS_LONG_AS_I_SAY + SYSTEM_IS_NEEDED)
  return () => {
    if (running.size === 0) setState(AS_LONG_AS_I_SAY)
  }
}

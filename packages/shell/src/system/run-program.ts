import { type ChildProcess, type SpawnOptions, spawn } from 'node:child_process'
import { accessSync, constants } from 'node:fs'
import path from 'node:path'

/** `code` is null for a program that could not be started or was ended. */
export type ProgramEnd = { code: number | null; output: string; errors: string }

export type RunOptions = Pick<SpawnOptions, 'windowsVerbatimArguments' | 'signal' | 'env'> & {
  input?: string
  started?(program: ChildProcess): void
}

/** They end with us: nobody could hear the answer of a dialog that stayed behind. */
const running = new Set<ChildProcess>()
process.on('exit', () => {
  for (const child of running) child.kill()
})

/** Runs a small tool of the system with an argument list, so that no text is ever read as a command. */
export function runProgram(program: string, args: string[], options: RunOptions = {}): Promise<ProgramEnd> {
  const { input = '', started, ...spawnOptions } = options
  return new Promise((resolve) => {
    const child = spawn(program, args, { ...spawnOptions, windowsHide: true })
    running.add(child)
    started?.(child)
    const end: ProgramEnd = { code: null, output: '', errors: '' }
    child.stdout?.setEncoding('utf8').on('data', (text: string) => (end.output += text))
    child.stderr?.setEncoding('utf8').on('data', (text: string) => (end.errors += text))
    child.on('error', (error) => resolve({ ...end, errors: end.errors || error.message }))
    child.on('close', (code) => {
      running.delete(child)
      resolve({ ...end, code })
    })
    // A tool that ends without reading its input is judged by its exit code alone.
    child.stdin?.on('error', () => {})
    child.stdin?.end(input)
  })
}

/** The first of these programs that is installed. */
export function findProgram(...names: string[]): string | undefined {
  const folders = (process.env.PATH ?? '').split(path.delimiter).filter(path.isAbsolute)
  return names.flatMap((name) => folders.map((folder) => path.join(folder, name))).find(isProgram)
}

function isProgram(file: string): boolean {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}

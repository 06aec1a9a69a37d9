import { type SpawnOptions, spawn } from 'node:child_process'
import { once } from 'node:events'
import { errorMessage } from '@brondal/shared/errors/error-text.ts'

/** Starts what replaces this client. It outlives us, and runs for sure once this settles. */
export async function startInstaller(
  label: string,
  [program, ...args]: [string, ...string[]],
  options: Pick<SpawnOptions, 'cwd' | 'env'>,
): Promise<void> {
  const child = spawn(program, args, { ...options, detached: true, stdio: 'ignore', windowsHide: true })
  try {
    await once(child, 'spawn')
  } catch (error) {
    throw new Error(`${label} failed to start: ${errorMessage(error)}`, { cause: error })
  }
  child.unref()
}

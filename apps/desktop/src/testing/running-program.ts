import { readdirSync, readlinkSync } from 'node:fs'
import { setTimeout as delay } from 'node:timers/promises'

/** Whoever runs this very file on Linux. After an update, nobody but the old client has started the new one. */
export const processesOf = (program: string): number[] =>
  readdirSync('/proc')
    .map(Number)
    .filter((id) => id > 0 && programOf(id) === program)

export async function endProgram(program: string): Promise<void> {
  for (const id of processesOf(program)) process.kill(id)
  while (processesOf(program).length > 0) await delay(50)
}

/** Null when it has ended, or belongs to somebody else: a test that has failed early may ask for `undefined`. */
function programOf(id: number): string | null {
  try {
    return readlinkSync(`/proc/${id}/exe`)
  } catch {
    return null
  }
}

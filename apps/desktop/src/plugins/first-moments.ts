import { rmSync } from 'node:fs'
import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'

const LAST_MS = 5_000

/**
 * Without its fence, a plugin can end the whole program. One that does so as soon as it runs would end every start, and
 * nobody could switch it off. A file says who is in their first moments.
 */
export function firstMoments(folder: string, ending?: AbortSignal) {
  const pathOf = (id: string) => join(folder, `.begins-${id}`)
  const isOver = (id: string) => rm(pathOf(id), { force: true })
  const begun = new Set<string>()
  // An end in order is nobody's fault, however soon it comes. It may wait for nothing.
  ending?.addEventListener('abort', () => {
    for (const id of begun) rmSync(pathOf(id), { force: true })
  })

  return {
    async begin(id: string): Promise<void> {
      begun.add(id)
      await writeFile(pathOf(id), '')
      if (ending?.aborted) await isOver(id)
    },
    isOver,
    isNearlyOver: (id: string) => setTimeout(() => void isOver(id), LAST_MS).unref(),
    /** It gets another chance when people switch it on, or at the next start. */
    async haveEndedProgram(id: string): Promise<boolean> {
      return rm(pathOf(id)).then(
        () => true,
        () => false,
      )
    },
  }
}

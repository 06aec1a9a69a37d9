import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'

const LAST_MS = 5_000

/**
 * Without its fence, a plugin can end the whole program. One that does so as soon as it runs would end every start, and
 * nobody could switch it off. A file says who is in their first moments.
 */
export function firstMoments(folder: string) {
  const pathOf = (id: string) => join(folder, `.begins-${id}`)
  const isOver = (id: string) => rm(pathOf(id), { force: true })

  return {
    begin: (id: string) => writeFile(pathOf(id), ''),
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

import type { CommandRow } from '@brondal/native-bridge/connection-module.ts'

/** What a command says, by its keys. What is undefined is left out. */
export type CommandValues = Record<string, string | number | bigint | boolean | undefined>

export type CommandOptions = {
  /** Words without a value, such as "uid": the server reads them as "-uid". */
  switches?: string[]
  timeoutMs?: number
  /** How long it may wait where the server takes it for a flood: see `patience.ts`. Usually as long as for its answer. */
  patienceMs?: number
  /** Changes keep their order while they wait, questions need none. */
  isQuestion?: boolean
}

/**
 * By then a dead line has ended the connection. Whoever is told earlier that something has failed does it again, and it
 * happens twice.
 */
export const CHANGE_TIMEOUT_MS = 40_000

/** The rows as servers read them: everything is text there, and what is so or not so is 1 or 0. */
export function commandRows(values: CommandValues | CommandValues[]): CommandRow[] {
  return [values].flat().map((row) =>
    Object.fromEntries(
      Object.entries(row)
        .filter(([, value]) => value !== undefined)
        .map(([key, value]) => [key, String(typeof value === 'boolean' ? Number(value) : value)]),
    ),
  )
}

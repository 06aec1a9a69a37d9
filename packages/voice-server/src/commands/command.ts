import type { Row, RowOut } from '@brondal/voice-link/command-text.ts'
import type { Client, World } from '../world/world.ts'

/** A command that a client on the server has sent. */
export type Ask = {
  world: World
  client: Client
  /** The first row, and the only one of most commands. */
  row: Row
  rows: Row[]
  switches: string[]
  /** Sends rows back, under the command's own name unless clients wait for another. */
  reply(rows: RowOut | RowOut[], name?: string): void
}

/**
 * Commands by name. One that returns has succeeded, one that throws a `Refusal` has not; the client hears of
 * either after everything that the command itself has sent.
 */
export type Commands = Record<string, (ask: Ask) => void | Promise<void>>

import type { de } from './de.ts'
import { connection } from './en/connection.ts'
import { failures } from './en/failures.ts'
import { identity } from './en/identity.ts'
import { pages } from './en/pages.ts'
import { server } from './en/server.ts'

export const en: Record<keyof typeof de, string> = {
  ...connection,
  ...failures,
  ...identity,
  ...server,
  ...pages,
}

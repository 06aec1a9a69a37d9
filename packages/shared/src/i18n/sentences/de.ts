import { connection } from './de/connection.ts'
import { failures } from './de/failures.ts'
import { identity } from './de/identity.ts'
import { pages } from './de/pages.ts'
import { server } from './de/server.ts'

/** What the application says beyond the catalog. English has the same keys, and the other languages read that. */
export const de = { ...connection, ...failures, ...identity, ...server, ...pages }

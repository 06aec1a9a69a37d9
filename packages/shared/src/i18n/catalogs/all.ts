import type { Catalogs } from '../translator.ts'
import { de } from './de.ts'
import { en } from './en.ts'

/** Every language at once, for the main process. The pages load what they show, see `load-catalogs.ts`. */
export const CATALOGS = { de, en } satisfies Catalogs

import type { de } from './catalogs/de.ts'

/** German says which texts there are. */
export type Texts = Readonly<Record<keyof typeof de, string>>
/** Those of a language that may lack some. */
export type TextTable = Partial<Texts>

import type { Subject } from '../application/subject.ts'
import { registerCatalogImageProtocol } from './images.ts'

/** What people can add to the program. The sound packs list it, and each kind downloads its own. */
export const catalogue = { started: registerCatalogImageProtocol } satisfies Subject

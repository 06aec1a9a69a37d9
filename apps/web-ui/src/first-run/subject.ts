import { oneOf } from '../settings/kinds.ts'
import type { Subject } from '../store/subject.ts'

const SETTINGS = {
  // "0" from when new people are first asked for their name until they have answered everything, "1" from then on.
  'brondal.settings.setup.completed': oneOf(['', '0', '1'], ''),
}

/** What new people are asked. */
export const firstRun: Subject<object, object, typeof SETTINGS> = {
  settings: SETTINGS,
}

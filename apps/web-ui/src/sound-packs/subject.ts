import { wholeNumber } from '../settings/kinds.ts'
import type { Subject } from '../store/subject.ts'

const SETTINGS = {
  'brondal.settings.audio.soundpackVolume': wholeNumber(21, { min: 0, max: 100 }),
}

/** The sounds that tell of what happens. */
export const soundPacks: Subject<object, object, typeof SETTINGS> = {
  settings: SETTINGS,
}

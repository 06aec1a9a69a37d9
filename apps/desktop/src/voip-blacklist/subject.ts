import type { Subject } from '../application/subject.ts'
import { voipBlacklistOf } from './blacklist.ts'

/** Whom people are warned of before they connect. */
export const voipBlacklist = {
  started: (application, signal) => voipBlacklistOf(application).keepRecent(signal),
} satisfies Subject

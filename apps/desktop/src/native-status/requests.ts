/*
 * Answers pages that ask which native modules can be used.
 */
import type { Subject } from '../requests/subject.ts'
import { getNativeStatus } from './native-status.ts'

export const nativeStatus = {
  requests: { 'natives.getStatus': () => getNativeStatus() },
} satisfies Subject

/*
 * Answers status requests and, a little after the start, logs the module's digest and any failed
 * smoke test.
 */
import { setTimeout as delay } from 'node:timers/promises'
import { resolveProtocolClientVersion } from '../application/build-stamp.ts'
import type { Subject } from '../application/subject.ts'
import { describeNativeDigest } from './digest.ts'
import { getNativeStatus } from './native-status.ts'
import { smokeTest } from './smoke-test.ts'

/** People have better use for the first seconds. */
const DIGEST_AFTER_MS = 2000

export const nativeStatus = {
  requests: { 'natives.getStatus': () => getNativeStatus() },
  async started(_, signal) {
    // Does not keep the process alive. An abort rejects here, so nothing below runs.
    await delay(DIGEST_AFTER_MS, undefined, { ref: false, signal })
    console.info(await describeNativeDigest(resolveProtocolClientVersion()))
    const { ok, details } = smokeTest()
    if (!ok) for (const line of details) console.warn(`[native] ${line}`)
  },
} satisfies Subject

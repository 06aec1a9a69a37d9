import { vi } from 'vitest'

// On a busy machine, Chromium alone may take longer than a test usually has.
vi.setConfig({ testTimeout: 90_000, hookTimeout: 90_000 })

/** Waits until the check passes, with patience for a busy machine. */
export const eventually = <T>(check: () => T) => vi.waitFor(check, 40_000)

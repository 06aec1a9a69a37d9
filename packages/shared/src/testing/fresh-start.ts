import { vi } from 'vitest'

// Test files take turns in a process. Each begins as if it were the first.
vi.resetModules()
vi.unstubAllEnvs()
vi.unstubAllGlobals()
vi.useRealTimers()

// The modules of each file want to know when the process ends.
process.setMaxListeners(0)

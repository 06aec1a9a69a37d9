import { vi } from 'vitest'

// Test files take turns in a process. Each begins with modules that nobody has used.
vi.resetModules()

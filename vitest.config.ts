import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    include: ['{apps,packages,natives,scripts}/**/*.test.{ts,tsx}'],
    // Some drive the whole application, and the machine may have other work.
    testTimeout: 60_000,
    hookTimeout: 60_000,
  },
})

import { defineConfig } from 'vitest/config'

/** The tests of one part, after what all of them need. */
const part = (name: string, folders: string, setupFiles: string[] = []) => ({
  extends: true as const,
  test: { name, setupFiles, include: [`${folders}/**/*.test.{ts,tsx}`] },
})

export default defineConfig({
  test: {
    // Some drive the whole application, and the machine may have other work.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    projects: [
      part('main process', 'apps/desktop', ['apps/desktop/src/testing/german.ts']),
      part('pages', 'apps/web-ui', ['apps/web-ui/src/testing/german.ts']),
      part('packages', '{packages,natives,scripts}'),
    ],
  },
})

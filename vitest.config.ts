import { availableParallelism } from 'node:os'
import { defineConfig, type TestProjectInlineConfiguration } from 'vitest/config'
import { moveIntoOwnFolders } from './scripts/own-folders.ts'

moveIntoOwnFolders()

/** The tests of one part, after what all of them need. */
const part = (name: string, folders: string, options: TestProjectInlineConfiguration['test'] = {}) => ({
  extends: true as const,
  test: { name, include: [`${folders}/**/*.test.{ts,tsx}`], ...options },
})

export default defineConfig({
  test: {
    // Some drive the whole application, and the machine may have other work.
    testTimeout: 90_000,
    hookTimeout: 90_000,
    // Those that run on a server or in a window mostly wait.
    maxWorkers: Math.ceil(availableParallelism() * 1.5),
    // Some open the application's windows, or a page of it.
    globalSetup: 'scripts/pages.ts',
    projects: [
      part('main process', 'apps/desktop', { setupFiles: ['apps/desktop/src/testing/german.ts'] }),
      part('pages', 'apps/web-ui', {
        setupFiles: ['apps/web-ui/src/testing/set-up.ts'],
        // Each test file has a page of its own, but jsdom is loaded only once for many.
        pool: 'vmThreads',
      }),
      part('packages', '{packages,natives,scripts}'),
    ],
  },
})

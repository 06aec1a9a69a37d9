import { join } from 'node:path'
import react from '@vitejs/plugin-react'
import { defineConfig, type Plugin } from 'vite'

/**
 * What every start needs comes in one piece, since each further file costs the first window a request. Where it begins
 * has to stay apart, or nothing runs it. So has the page of the video player, which needs nothing of it.
 */
const isImported = (id: string) => !/\.html|src\/main\.tsx|watch-together\/player-page\//.test(id)

/** "About" shows them. */
const licenses: Plugin = {
  name: 'licenses',
  async generateBundle() {
    const { findLicenses } = await import('../../scripts/licenses.ts')
    this.emitFile({ type: 'asset', fileName: 'licenses.json', source: JSON.stringify(findLicenses()) })
  },
}

export default defineConfig({
  plugins: [react(), licenses],
  // The application shows these pages under its own address (BRONDAL_PAGE_SERVER), but hears of changes from here.
  server: { host: '127.0.0.1', port: 5173, strictPort: true, hmr: { host: '127.0.0.1', clientPort: 5173 } },
  build: {
    // The pages run in a current Chromium only.
    target: 'esnext',
    chunkSizeWarningLimit: 1000,
    modulePreload: { polyfill: false },
    rolldownOptions: {
      input: ['index.html', 'player.html'].map((page) => join(import.meta.dirname, page)),
      output: { codeSplitting: { groups: [{ name: 'start', tags: ['$initial'], test: isImported }] } },
    },
  },
})

import { spawnSync } from 'node:child_process'
import { globSync } from 'node:fs'
import { join } from 'node:path'
import { ensureChromium } from './chromium.ts'
import { buildPagesIfStale } from './pages.ts'
import { ensurePulseAudio } from './pulseaudio.ts'

ensureChromium()
ensurePulseAudio()
buildPagesIfStale()

// `npm run bench -- tree` runs only the files whose path holds "tree".
const [filter = ''] = process.argv.slice(2)
const root = join(import.meta.dirname, '..')
const files = globSync('{apps,packages}/**/*.bench.ts', {
  cwd: root,
  exclude: (name) => name === 'node_modules',
})
let hasFailed = false
for (const file of files.filter((path) => path.includes(filter)).sort()) {
  console.log(`\n${file}`)
  // Each in a process of its own: what one leaves in memory would count for the next.
  const { status } = spawnSync(
    process.execPath,
    [join(import.meta.dirname, 'measure.ts'), join(root, file)],
    {
      stdio: 'inherit',
    },
  )
  hasFailed ||= status !== 0
}
process.exit(hasFailed ? 1 : 0)

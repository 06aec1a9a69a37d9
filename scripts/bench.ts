import { globSync } from 'node:fs'
import { join } from 'node:path'
import { ensureChromium } from './chromium.ts'
import { buildPagesIfStale } from './pages.ts'

type Figure = { name: string; value: number; unit: string; aim?: string }

ensureChromium()
buildPagesIfStale()

// `npm run bench -- tree` runs only the files whose path holds "tree".
const [filter = ''] = process.argv.slice(2)
const root = join(import.meta.dirname, '..')
const files = globSync('{apps,packages}/**/*.bench.ts', {
  cwd: root,
  exclude: (name) => name === 'node_modules',
})
for (const file of files.filter((path) => path.includes(filter)).sort()) {
  console.log(`\n${file}`)
  const { default: measure }: { default: () => Promise<Figure[]> } = await import(join(root, file))
  for (const { name, value, unit, aim } of await measure()) {
    const figure = value >= 100 ? value.toFixed(0) : value.toPrecision(3)
    console.log(`  ${name}: ${figure} ${unit}${aim ? ` (aim: ${aim})` : ''}`)
  }
}
process.exit()

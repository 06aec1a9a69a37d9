import { spawnSync } from 'node:child_process'
import { startVitest } from 'vitest/node'
import { ensureChromium } from './chromium.ts'
import { buildPagesIfStale } from './pages.ts'
import { ensurePulseAudio } from './pulseaudio.ts'

ensureChromium()
ensurePulseAudio()
buildPagesIfStale()

step('Form and lint', 'biome', ['ci', '--error-on-warnings'])
step('Types of the main process', 'tsc', ['-p', '.'])
step('Types of the shell in its pages', 'tsc', ['-p', 'packages/shell/src/page'])
step('Types of the pages', 'tsc', ['-p', 'apps/web-ui'])

const vitest = await startVitest('test', process.argv.slice(2), { run: true, watch: false })
const tests = vitest.state.getTestModules().flatMap((module) => [...module.children.allTests()])
const count = (state: string) => tests.filter((test) => test.result().state === state).length
const broken = vitest.state
  .getTestModules()
  .filter((module) => module.state() === 'failed' && count('failed') === 0)
await vitest.close()
console.log(`\n${count('passed')} passed, ${count('failed') + broken.length} failed`)
process.exit()

function step(title: string, command: string, args: string[]): void {
  console.log(title)
  const { status } = spawnSync(command, args, { stdio: 'inherit', shell: process.platform === 'win32' })
  if (status !== 0) process.exit(status ?? 1)
}

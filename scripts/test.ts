import { execFile } from 'node:child_process'
import { startVitest } from 'vitest/node'
import { ensureChromium } from './chromium.ts'
import { buildPagesIfStale } from './pages.ts'
import { ensurePulseAudio } from './pulseaudio.ts'
import { ensureXvfb } from './xvfb.ts'

ensureChromium()
ensurePulseAudio()
ensureXvfb()
buildPagesIfStale()

const checks = findFaults()

const vitest = await startVitest('test', process.argv.slice(2), { run: true, watch: false })
const modules = vitest.state.getTestModules()
const tests = modules.flatMap((module) => [...module.children.allTests()])
const count = (state: string) => tests.filter((test) => test.result().state === state).length
// Where the set-up fails, no test of the file may have failed itself.
const broken = modules.filter((module) =>
  [module, ...module.children.allSuites()].some((part) => part.errors().length > 0),
)
const strays = vitest.state.getUnhandledErrors()
await vitest.close()

const findings = await checks
for (const finding of findings) console.error(`\n${finding}`)
if (findings.length > 0) process.exitCode = 1
const failed = count('failed') + broken.length + strays.length + findings.length
console.log(`\n${count('passed')} passed, ${failed} failed`)
process.exit()

/** These run beside the tests, and one after another, since a small computer has enough to do. */
async function findFaults(): Promise<string[]> {
  const findings = [
    await check('Form and lint', 'biome', 'ci', '--error-on-warnings', '--colors=off'),
    await check('Types of the main process', 'tsc', '-p', '.'),
    await check('Types of the shell in its pages', 'tsc', '-p', 'packages/shell/src/page'),
    await check('Types of the pages', 'tsc', '-p', 'apps/web-ui'),
  ]
  return findings.filter((finding) => finding !== null)
}

/** Answers what is wrong, in the words of the command, or null. */
function check(title: string, command: string, ...args: string[]): Promise<string | null> {
  return new Promise((resolve) => {
    const options = { shell: process.platform === 'win32', maxBuffer: Number.POSITIVE_INFINITY }
    execFile(command, args, options, (error, stdout, stderr) =>
      resolve(error && `${title}: failed\n${stdout}${stderr || error.message}`),
    )
  })
}

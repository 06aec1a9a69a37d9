import { spawn } from 'node:child_process'
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { afterAll, afterEach, expect, test } from 'vitest'

const folder = mkdtempSync(join(tmpdir(), 'crash handler-'))
const dumps = join(folder, 'dumps')
const tells = join(folder, 'tells "it".mjs')
writeFileSync(tells, 'console.log(...process.argv.slice(2))')
const SECRET = 'nobody else may read this'
const command = [process.execPath, tells].map((word) => `"${word.replaceAll('"', '\\"')}"`).join(' ')

afterEach(() => rmSync(dumps, { recursive: true, force: true }))
afterAll(() => rmSync(folder, { recursive: true }))

/** Answers what the commands have printed, once everybody who could print something has ended. */
function run(end: string, ...flags: string[]): Promise<string> {
  const handed = ['main', dumps, `${command} dump=%crash_path%`, `${command} error=%error_message%`]
  const script = `
    import { crash, finalize, setup_crash_handler } from "${import.meta.resolve('./index.ts')}"
    setup_crash_handler(...${JSON.stringify(handed)})
    process.on('exit', finalize)
    ${end}
  `
  const args = [...flags, '--input-type=module', '--eval', script]
  const env = { ...process.env, API_KEY: SECRET }
  return text(spawn(process.execPath, args, { env, stdio: ['ignore', 'pipe', 'ignore'] }).stdout)
}

const decoded = (words: string) => Buffer.from(words.slice(words.indexOf('=') + 1), 'base64').toString()

test.each(['', 'process.exit(1)', 'setTimeout(() => process.exit(), 50)'])(
  'an end in order is no crash: %s',
  async (end) => {
    expect(await run(end)).toBe('')
    expect(readdirSync(dumps)).toEqual([])
  },
)

test.each([
  { when: 'it is killed', end: 'process.kill(process.pid, "SIGKILL")', says: 'component: main' },
  { when: 'it crashes', end: 'crash()', says: 'component: main' },
  {
    when: 'its memory is full',
    end: 'const all = []; for (;;) all.push(new Array(1000).fill(Math.random()))',
    says: 'heap out of memory',
  },
])('a dump is written and the command runs when $when', async ({ end, says }) => {
  const dump = decoded(await run(end, '--max-old-space-size=30'))
  expect(readdirSync(dumps).map((name) => join(dumps, name))).toEqual([dump])
  const written = readFileSync(dump, 'utf8')
  expect(written).toContain(says)
  expect(written).not.toContain(SECRET)
})

test('without a dump, the other command says why', async () => {
  const words = await run(`
    const { rmSync, writeFileSync } = await import('node:fs')
    rmSync(${JSON.stringify(dumps)}, { recursive: true })
    writeFileSync(${JSON.stringify(dumps)}, 'in its place')
    crash()
  `)
  expect(words).toMatch(/^error=/)
  expect(decoded(words)).toMatch(/ENOTDIR/)
})

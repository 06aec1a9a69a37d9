import { existsSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterEach, expect, test } from 'vitest'
import { connectTo, type RunningApp, startApp } from '../../testing/app-driver.ts'

const SECRET = 'nobody-reads-this'

let app: RunningApp

afterEach(async () => {
  await app.close()
  await soon(() => rmSync(app.folder, { recursive: true, force: true }))
})

const dumps = () => {
  const folder = join(app.folder, 'crash_dumps')
  return existsSync(folder) ? readdirSync(folder) : []
}

async function crashPage() {
  const browser = await connectTo(join(app.folder, 'crash_window'))
  const target = await browser.waitForTarget((target) => target.url().endsWith('/index.html'))
  return { browser, page: (await target.page())! }
}

/** Its process ends with its last window. */
async function closeCrashWindow({ browser }: Awaited<ReturnType<typeof crashPage>>): Promise<void> {
  await browser.close()
  await soon(() => expect(existsSync(join(app.folder, 'crash_window/Chromium'))).toBe(false))
}

test.each([
  { what: 'the main process', crash: () => app.process.kill('SIGSEGV'), goesOn: false },
  { what: 'the pages', crash: crashPages, goesOn: true },
  { what: 'Chromium', crash: crashChromium, goesOn: false },
])('a window says what has happened after a crash of $what', async ({ crash, goesOn }) => {
  app = await startApp({ page: '<p>Hello</p>', catchesCrashes: true, env: { API_KEY: SECRET } })
  await crash()
  const shown = await crashPage()
  await shown.page.waitForFunction("document.body.innerText.includes('crash_dumps')")
  const [dump = ''] = dumps()
  expect(await shown.page.evaluate('document.body.innerText')).toContain(dump)
  expect(readFileSync(join(app.folder, 'crash_dumps', dump), 'latin1')).not.toContain(SECRET)
  expect(app.process.exitCode === null && app.process.signalCode === null).toBe(goesOn)
  await closeCrashWindow(shown)
})

test('a window says that Chromium was killed, which leaves no dump', async () => {
  app = await startApp({ page: '<p>Hello</p>', catchesCrashes: true, env: { LC_ALL: 'de_DE.UTF-8' } })
  const session = await app.page.browser().target().createCDPSession()
  const { processInfo } = await session.send('SystemInfo.getProcessInfo')
  process.kill(processInfo.find(({ type }) => type === 'browser')!.id, 'SIGKILL')
  const shown = await crashPage()
  await shown.page.waitForFunction("document.body.innerText.includes('zu wenig Arbeitsspeicher')")
  await soon(() => expect(app.process.exitCode).not.toBeNull())
  await closeCrashWindow(shown)
})

async function crashPages(): Promise<void> {
  const session = await app.page.createCDPSession()
  session.send('Page.crash').catch(() => {})
}

async function crashChromium(): Promise<void> {
  const session = await app.page.browser().target().createCDPSession()
  session.send('Browser.crash').catch(() => {})
}

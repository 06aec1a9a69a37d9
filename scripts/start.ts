import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { communityUrl } from '@brondal/forum-trust/community-url.ts'
import { giveWay } from '@brondal/serving/give-way.ts'
import { ownFolder } from '@brondal/serving/own-folder.ts'
import { mustHaveComeThrough } from '@brondal/serving/read-options.ts'
import { PRODUCT } from '@brondal/shared/product.ts'
import { getPath } from '@brondal/shell/app-paths.ts'
import { isInstanceRunning } from '@brondal/shell/system/single-instance.ts'
import { outlastFaults } from '@brondal/threads/outlast-faults.ts'
import { isOwnPort } from '../apps/desktop/src/community/own-port.ts'
import { userDataFolder } from '../apps/desktop/src/startup/user-data.ts'
import { ensureChromium } from './chromium.ts'
import { buildPagesIfStale } from './pages.ts'

const VIDEO_SITE_PORT = 9985
const COMMUNITY_PORT = 9986
const VOICE_PORT = 9987
const CRASH_WINDOW_OPENS_WITHIN_MS = 10_000

mustHaveComeThrough({
  headless: { type: 'boolean' },
  'remote-debugging-port': { type: 'string' },
  'no-crash-main': { type: 'boolean' },
  'no-crash-renderer': { type: 'boolean' },
})
ensureChromium()
if (!process.env.BRONDAL_PAGE_SERVER) buildPagesIfStale()

// Whoever names a video site, or with an empty one the real site, gets that.
const bringsVideoSite = process.env.BRONDAL_VIDEO_SITE === undefined
if (bringsVideoSite) process.env.BRONDAL_VIDEO_SITE = `http://127.0.0.1:${VIDEO_SITE_PORT}`
// Whoever names a community server has one, and needs the folder of accounts for it.
const bringsCommunity = !process.env.BRONDAL_COMMUNITY_URL?.trim()

const appData = getPath('appData', () => PRODUCT.name)
const userData = userDataFolder({ env: process.env, isPackaged: false, appData })
const main = join(import.meta.dirname, '../apps/desktop/src/main.ts')
const application = spawn(process.execPath, ['--disable-sigusr1', main, ...process.argv.slice(2)], {
  stdio: 'inherit',
})
const ended = once(application, 'exit')
const asked = new AbortController()
// The terminal sends Ctrl+C to the application as well: it decides how to end, we only wait for it.
process.on('SIGINT', () => asked.abort())
for (const signal of ['SIGTERM', 'SIGHUP'] as const) {
  process.on(signal, () => {
    application.kill(signal)
    asked.abort()
  })
}

// So that there is a server to connect to, and one for accounts, nicknames and the list of servers. They live as long
// as the application, and remember what people set up. The application asks the second one as soon as it has started.
const community = bringsCommunity
  ? await startUnlessThereIsOne('community-server', COMMUNITY_PORT, async ({ port }) => {
      const { startCommunityServer } = await import('@brondal/community-server/server.ts')
      // Whoever has an account here has it with the server for friends, too.
      return startCommunityServer({ port, folder: ownFolder('community server') })
    })
  : undefined
if (!community) void tellIfNobodyAnswers()
const voice = await startUnlessThereIsOne('voice-server', VOICE_PORT, async (options) => {
  const { startVoiceServer } = await import('@brondal/voice-server/server.ts')
  return startVoiceServer({
    ...options,
    name: 'This computer',
    jukebox: true,
    communityUrl: communityUrl(),
    isPublic: true,
  })
})
const videos = bringsVideoSite
  ? await startUnlessThereIsOne('video-site', VIDEO_SITE_PORT, async ({ port }) => {
      const { startVideoSite } = await import('@brondal/video-site/server.ts')
      return startVideoSite({ port })
    })
  : undefined
const stopOutlasting = outlastFaults((fault) => console.error(`The servers go on after a fault: ${fault}`))
const [code] = await ended
stopOutlasting()
if (community || voice || videos) await nobodyNeedsServers()
await videos?.close()
await voice?.close()
await community?.close()
process.exit(code ?? 1)

/**
 * The crash window has a process of its own, which may still have to start, and wants to send to our server. Meanwhile
 * people may have started the application again, and it uses them, too.
 */
async function nobodyNeedsServers(): Promise<void> {
  const { hasDumpSince } = await import('../apps/desktop/src/reports/crash/dumps.ts')
  const endedAt = performance.now()
  const mayOpen = () =>
    (application.signalCode !== null && performance.now() < endedAt + CRASH_WINDOW_OPENS_WITHIN_MS) ||
    hasDumpSince(join(userData, 'crash_dumps'), Date.now() - CRASH_WINDOW_OPENS_WITHIN_MS)
  const isNeeded = () =>
    !asked.signal.aborted && (mayOpen() || [userData, join(userData, 'crash_window')].some(isInstanceRunning))
  // Whoever starts it while it ends has its place a moment later.
  await delay(200)
  if (isNeeded())
    console.log('The servers stay until the application and its crash report are closed: Ctrl+C ends them.')
  while (isNeeded()) await delay(200)
}

/**
 * One on another port has the accounts, and the application does not know where to ask for them. Or another user of this
 * computer has the usual port: nobody logs in there.
 */
async function tellIfNobodyAnswers(): Promise<void> {
  const url = communityUrl()
  const answer = await fetch(`${url}/api/news-ticker`).catch(() => undefined)
  if (answer?.ok && (!bringsCommunity || (await isOwnPort(COMMUNITY_PORT)))) return
  console.error(
    `No community server of yours answers at ${url}. For one on another port, or that of another user, start with its address: ` +
      'BRONDAL_COMMUNITY_URL=http://localhost:PORT npm start',
  )
}

async function startUnlessThereIsOne(
  name: string,
  port: number,
  start: (options: { port: number; folder: string }) => Promise<{ close(): Promise<void> }>,
): Promise<{ close(): Promise<void> } | undefined> {
  try {
    const server = await start({ port, folder: join(userData, name) })
    let closing: Promise<void> | undefined
    const close = () => (closing ??= server.close())
    giveWay(port, () => {
      console.log(`The ${name} of this start gives way to the one that you run for others.`)
      return close()
    })
    return { close }
  } catch (error) {
    if (['EADDRINUSE', 'EBUSY'].includes((error as NodeJS.ErrnoException).code ?? '')) return
    // The application does without it.
    console.error(`The ${name} has not started: ${(error as Error).message}`)
  }
}

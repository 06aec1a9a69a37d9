import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { communityUrl } from '@brondal/forum-trust/community-url.ts'
import { PRODUCT } from '@brondal/shared/product.ts'
import { getPath } from '@brondal/shell/app-paths.ts'
import { userDataFolder } from '../apps/desktop/src/startup/user-data.ts'
import { ensureChromium } from './chromium.ts'
import { buildPagesIfStale } from './pages.ts'

const COMMUNITY_PORT = 9986
const VOICE_PORT = 9987

ensureChromium()
if (!process.env.BRONDAL_PAGE_SERVER) buildPagesIfStale()

const main = join(import.meta.dirname, '../apps/desktop/src/main.ts')
const application = spawn(process.execPath, ['--disable-sigusr1', main, ...process.argv.slice(2)], {
  stdio: 'inherit',
})
const ended = once(application, 'exit')
// The terminal sends Ctrl+C to the application as well: it decides how to end, we only wait for it.
process.on('SIGINT', () => {})
for (const signal of ['SIGTERM', 'SIGHUP'] as const) process.on(signal, () => application.kill(signal))

// So that there is a server to connect to, and one for accounts, nicknames and the list of servers. They live as long
// as the application, and remember what people set up. The application asks the second one as soon as it has started.
const community = await startUnlessThereIsOne('community-server', async (folder) => {
  const { startCommunityServer } = await import('@brondal/community-server/server.ts')
  return startCommunityServer({ port: COMMUNITY_PORT, folder })
})
const voice = await startUnlessThereIsOne('voice-server', async (folder) => {
  const { startVoiceServer } = await import('@brondal/voice-server/server.ts')
  return startVoiceServer({
    port: VOICE_PORT,
    folder,
    jukebox: true,
    communityUrl: communityUrl(),
    isPublic: true,
  })
})
const [code] = await ended
await voice?.close()
await community?.close()
process.exit(code ?? 1)

async function startUnlessThereIsOne<Server>(
  name: string,
  start: (folder: string) => Promise<Server>,
): Promise<Server | undefined> {
  const appData = getPath('appData', () => PRODUCT.name)
  const folder = join(userDataFolder({ env: process.env, isPackaged: false, appData }), name)
  try {
    return await start(folder)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EADDRINUSE') return
    // The application does without it.
    console.error(`The ${name} has not started. It would begin anew without its folder, ${folder}:`, error)
  }
}

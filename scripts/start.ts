import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { PRODUCT } from '@brondal/shared/product.ts'
import { getPath } from '@brondal/shell/app-paths.ts'
import type { VoiceServer } from '@brondal/voice-server/server.ts'
import { userDataFolder } from '../apps/desktop/src/startup/user-data.ts'
import { ensureChromium } from './chromium.ts'
import { buildPagesIfStale } from './pages.ts'

const VOICE_PORT = 9987

ensureChromium()
if (!process.env.BRONDAL_PAGE_SERVER) buildPagesIfStale()

const main = join(import.meta.dirname, '../apps/desktop/src/main.ts')
const application = spawn(process.execPath, [main, ...process.argv.slice(2)], { stdio: 'inherit' })
const ended = once(application, 'exit')
// The terminal sends Ctrl+C to the application as well: it decides how to end, we only wait for it.
process.on('SIGINT', () => {})
for (const signal of ['SIGTERM', 'SIGHUP'] as const) process.on(signal, () => application.kill(signal))

const server = await startVoiceServerUnlessThereIsOne()
const [code] = await ended
await server?.close()
process.exit(code ?? 1)

/** So that there is a server to connect to. It lives as long as the application, and remembers what people set up. */
async function startVoiceServerUnlessThereIsOne(): Promise<VoiceServer | undefined> {
  const { startVoiceServer } = await import('@brondal/voice-server/server.ts')
  const appData = getPath('appData', () => PRODUCT.name)
  const folder = join(userDataFolder({ env: process.env, isPackaged: false, appData }), 'voice-server')
  try {
    return await startVoiceServer({ port: VOICE_PORT, folder })
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EADDRINUSE') return
    // The application connects to other servers as well.
    console.error(
      `The voice server has not started. It would begin anew without its folder, ${folder}:`,
      error,
    )
  }
}

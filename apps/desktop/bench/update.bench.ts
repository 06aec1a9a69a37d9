import { fork } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { fileURLToPath } from 'node:url'
import { startCommunityServer } from '@brondal/community-server/server.ts'
import { PRODUCT } from '@brondal/shared/product.ts'
import { startXServer } from '@brondal/shell/testing/x-display.ts'
import { installClient, offerClient } from '../../../scripts/package/testing.ts'
import { Version } from '../src/application/version.ts'
import { newUserDataFolder, startApp } from '../src/testing/app-driver.ts'
import { endProgram } from '../src/testing/running-program.ts'
import { ClientUpdater } from '../src/updates/client-updater.ts'

/** An update takes seconds, and nobody who talks meanwhile notices it. */
export default async function () {
  const place = mkdtempSync(join(tmpdir(), 'update-'))
  const updatesFolder = join(place, 'updates')
  const program = await installClient(join(place, 'client'))
  const server = fork(fileURLToPath(import.meta.url), [updatesFolder], { execArgv: [] })
  const [url] = (await once(server, 'message')) as [string]
  await offerClient(updatesFolder, '2.0.1', url)
  process.env.BRONDAL_COMMUNITY_URL = url
  try {
    return [
      {
        name: 'the main thread is held by a package for at most',
        value: await measureHold(place),
        unit: 'ms',
        aim: 'under 50',
      },
      {
        name: 'from "Update now" to the window of the new version',
        value: (await measureUpdate(place, program)) / 1000,
        unit: 's',
        aim: 'under 10',
      },
    ]
  } finally {
    await endProgram(program)
    server.kill()
    rmSync(place, { recursive: true, force: true, maxRetries: 5 })
  }
}

/** While it is loaded, checked and unpacked. */
async function measureHold(place: string): Promise<number> {
  const currentVersion = new Version(2, 0, 0)
  const updater = new ClientUpdater({ currentVersion, getChannel: () => 'release', cacheDirectory: place })
  const target = await updater.availableClientUpdate()
  const delays = monitorEventLoopDelay({ resolution: 1 })
  delays.enable()
  const { updateSourceDirectory } = await updater.prepareUpdate(
    target!,
    () => {},
    () => {},
  )
  delays.disable()
  rmSync(updateSourceDirectory, { recursive: true })
  return delays.max / 1e6
}

async function measureUpdate(place: string, program: string): Promise<number> {
  // The status bar asks for its news as soon as the main window has been drawn.
  const news = createServer((_request, response) => response.end())
  await once(news.listen(0, '127.0.0.1'), 'listening')
  const screen = await startXServer()
  const app = await startApp({
    program,
    folder: await newUserDataFolder(join(place, PRODUCT.name)),
    env: {
      DISPLAY: screen.display,
      BRONDAL_COMMUNITY_URL: process.env.BRONDAL_COMMUNITY_URL,
      BRONDAL_NEWS_TICKER_URL: `http://127.0.0.1:${(news.address() as AddressInfo).port}`,
    },
  })
  const updater = await app.pageOf('updater')
  const button = await updater.waitForSelector('.primary')
  const begin = performance.now()
  await button!.click()
  await once(app.process, 'exit')
  await once(news, 'request')
  const end = performance.now()
  await endProgram(program)
  screen.close()
  news.closeAllConnections()
  news.close()
  return end - begin
}

if (process.send && import.meta.main) {
  const { url } = await startCommunityServer({ updatesFolder: process.argv[2] })
  process.send(url)
}

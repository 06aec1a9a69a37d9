import { once } from 'node:events'
import { mkdirSync, mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type CommunityServer, startCommunityServer } from '@brondal/community-server/server.ts'
import { PRODUCT } from '@brondal/shared/product.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { hasXvfb, startXServer } from '@brondal/shell/testing/x-display.ts'
import { startVoiceServer } from '@brondal/voice-server/server.ts'
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { installClient, offerClient } from '../../../../scripts/package/testing.ts'
import { newUserDataFolder, readLogs, startApp } from '../testing/app-driver.ts'
import { endProgram, processesOf } from '../testing/running-program.ts'

/** Half a gigabyte is copied, packed and unpacked. With all other tests beside it, that takes a while. */
const LONG_MS = 300_000

// The new client opens by itself, so it needs a display.
describe.runIf(process.platform === 'linux' && hasXvfb)('an installed client', { timeout: LONG_MS }, () => {
  const place = mkdtempSync(join(tmpdir(), 'updating-'))
  const [updatesFolder, temporary] = [join(place, 'updates'), join(place, 'temporary')]
  let community: CommunityServer
  let program: string
  let screen: Awaited<ReturnType<typeof startXServer>>

  beforeAll(async () => {
    screen = await startXServer()
    mkdirSync(temporary)
    program = await installClient(join(place, "it's $(touch x) ö"))
    community = await startCommunityServer({ updatesFolder })
    await offerClient(updatesFolder, '2.0.1', community.url)
  }, LONG_MS)
  afterAll(async () => {
    await community.close()
    await endProgram(program)
    screen.close()
    rmSync(place, { recursive: true, maxRetries: 5 })
  })

  test('tells of a new version by itself, and opens as that after one click', async () => {
    const voice = await startVoiceServer()
    const ada = await startApp({
      program,
      folder: await newUserDataFolder(join(place, PRODUCT.name)),
      args: [`ts3server://127.0.0.1?port=${voice.port}&nickname=Ada`],
      env: { DISPLAY: screen.display, TMPDIR: temporary, BRONDAL_COMMUNITY_URL: community.url },
    })
    const isInChannel = () => ada.page.waitForSelector('[role=treeitem] ::-p-text(Ada)')
    await isInChannel()
    const updater = await ada.pageOf('updater')
    // It has opened by itself, so no key that was meant for another window starts anything.
    await updater.waitForSelector('.primary')
    await updater.keyboard.press('Enter')
    const ended = once(ada.process, 'exit')
    await updater.click('.primary')
    await updater.waitForSelector('progress')
    await isInChannel()
    expect(await ended).toEqual([0, null])

    const isOpen = /version 2\.0\.1.+update helper run \d+ .+ finished OK/s
    await vi.waitFor(() => expect(readLogs(ada.folder)).toMatch(isOpen), { timeout: LONG_MS })
    expect(processesOf(program)).toHaveLength(1)
    // People are back on their server.
    const isBack = new RegExp(`version 2\\.0\\.1.+connect target 127\\.0\\.0\\.1:${voice.port}`, 's')
    await vi.waitFor(() => expect(readLogs(ada.folder)).toMatch(isBack), { timeout: LONG_MS })
    await soon(() => expect(readdirSync(temporary).filter((name) => /^brd2/.test(name))).toEqual([]))
    await voice.close()
  })
})

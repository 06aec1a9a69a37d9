import { copyFileSync, createWriteStream, mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { pipeline } from 'node:stream/promises'
import { setTimeout as delay } from 'node:timers/promises'
import { SOUND_EVENT_KEYS } from '@brondal/shared/sound-packs/event-keys.ts'
import { app } from '@brondal/shell/index.ts'
import { startVoiceServer, type VoiceServer } from '@brondal/voice-server/server.ts'
import { ZipFile } from 'yazl'
import { newSoundServer, type SoundServer } from '../../../scripts/pulseaudio.ts'
import { importPath } from '../src/sound-packs/import.ts'
import { newUserDataFolder, type RunningApp, startApp } from '../src/testing/app-driver.ts'
import { listenForBeeps, median } from '../src/testing/headset-sounds.ts'

const JOINS = 9
const MP3 = join(import.meta.dirname, '../../../packages/voice-engine/src/testing/tone.mp3')
const MB = 1024 ** 2

/** From what happens on a server to the ear, in a minimised window, and whether an import holds up the others. */
export default async function () {
  const sound = newSoundServer()
  await sound.start()
  const server = await startVoiceServer()
  const speech = await hearJoins(server, sound, 'speech')
  const mp3 = await hearJoins(server, sound, 'mp3')
  await server.close()
  await sound.close()
  return [
    {
      name: 'from a join to the first sound of a start',
      value: speech.first,
      unit: 'ms',
      aim: '100 or less',
    },
    { name: 'from a join to the next ones', value: speech.others, unit: 'ms', aim: '100 or less' },
    { name: 'the first MP3 of an imported pack', value: mp3.first, unit: 'ms', aim: '100 or less' },
    { name: 'the next ones', value: mp3.others, unit: 'ms', aim: '100 or less' },
    {
      name: 'the longest pause while 100 MB are imported',
      value: await pauseOfImport(),
      unit: 'ms',
      aim: '20 or less',
    },
  ]
}

async function hearJoins(server: VoiceServer, sound: SoundServer, pack: 'speech' | 'mp3') {
  const headset = await sound.plugHeadset(pack)
  const folder = await newUserDataFolder()
  mkdirSync(join(folder, 'soundpacks/mp3'), { recursive: true })
  copyFileSync(MP3, join(folder, 'soundpacks/mp3/user.joined.connect.mp3'))
  const ada = await startApp({ env: headset.env, folder })
  try {
    await ada.page.waitForSelector('.app-main')
    await ada.page.evaluate(`
      localStorage.setItem('brondal.settings.audio.soundpackVolume', '100')
      brondal.invoke('soundPacks.setActive', '${pack}')
    `)
    await ada.page.evaluate(
      `brondal.invoke('connection.connect', { address: '127.0.0.1:${server.port}', nickname: 'Ada' })`,
    )
    await minimise(ada)
    // The sound of the connection itself, and the quiet after it
    await delay(4000)
    const times: number[] = []
    for (let join = 0; join < JOINS; join++) times.push(await hearJoin(server, sound, `${pack}-ears.monitor`))
    return { first: times[0]!, others: median(times.slice(1)) }
  } finally {
    await ada.close()
    rmSync(folder, { recursive: true, force: true })
  }
}

async function minimise({ page }: RunningApp): Promise<void> {
  const devtools = await page.createCDPSession()
  const { windowId } = await devtools.send('Browser.getWindowForTarget')
  await devtools.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'minimized' } })
}

async function hearJoin(server: VoiceServer, sound: SoundServer, ears: string): Promise<number> {
  const { heardAt, close } = listenForBeeps(sound.address, ears)
  await delay(500)
  const joinedAt = performance.now()
  server.scene.addClients([{ nickname: 'Bert' }])
  while (!heardAt.some((at) => at > joinedAt)) await delay(5)
  const time = heardAt.find((at) => at > joinedAt)! - joinedAt
  // Until it has ended
  await delay(2500)
  close()
  return time
}

async function pauseOfImport(): Promise<number> {
  const folder = mkdtempSync(join(tmpdir(), 'import-'))
  app.setPath('userData', folder)
  const archive = join(folder, 'Large.zip')
  const zip = new ZipFile()
  const noise = Buffer.from(Float64Array.from({ length: (2 * MB) / 8 }, Math.random).buffer)
  for (const key of SOUND_EVENT_KEYS.slice(0, 50)) zip.addBuffer(noise, `${key}.wav`)
  zip.end()
  await pipeline(zip.outputStream, createWriteStream(archive))

  const pauses = monitorEventLoopDelay({ resolution: 1 })
  pauses.enable()
  await importPath(archive)
  pauses.disable()
  rmSync(folder, { recursive: true, force: true })
  return pauses.max / 1e6
}

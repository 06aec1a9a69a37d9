import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { createAudioEngine } from '@brondal/voice-engine/engine.ts'
import type { Application } from '../src/application/application.ts'
import { createConnectionService } from '../src/connections/service.ts'
import { plainStore } from '../src/forum/testing.ts'
import { createPluginHostBridge } from '../src/plugins/bridge/bridge.ts'
import { PluginHost } from '../src/plugins/host.ts'
import type { AppServices } from '../src/session/subject.ts'
import { createSpatialVoice } from '../src/spatial-voice/service.ts'
import { shutdown } from '../src/voice/controller/lifecycle.ts'
import { openVoice } from '../src/voice/open-voice.ts'
import { followVoices } from '../src/voice/server/follow.ts'
import { createVoiceService } from '../src/voice/service.ts'
import { startTalkers } from './talkers.ts'

const PEOPLE = 50
const SECONDS = 20

/** A plugin moves everybody around us all the time. */
export default async function () {
  const folder = mkdtempSync(join(tmpdir(), 'spatial-'))
  const talkers = await startTalkers(PEOPLE)
  const ending = new AbortController()
  const application: Application = {
    settingsFolder: folder,
    secretStore: Promise.resolve(plainStore),
    ending: ending.signal,
    atEnd() {},
    async quit() {},
  }
  const connection = createConnectionService(application, {
    broadcast() {},
    followers: [followVoices(() => voice)],
  })
  const engine = createAudioEngine()
  const voice = openVoice({ connection, broadcast() {}, engine, settingsFolder: folder })
  const service = createVoiceService(voice)
  const spatial = createSpatialVoice({
    connection,
    voice: service,
    path: join(folder, 'places.json'),
    changed() {},
  })

  /** The plugin sends the time of each call along. */
  const lateMs: number[] = []
  const timed: typeof spatial = {
    ...spatial,
    setClientPose(clientId, pose) {
      spatial.setClientPose(clientId, pose)
      lateMs.push(performance.timeOrigin + performance.now() - pose.y)
    },
  }
  const services = Object.assign(application, { connection, windows: {} as AppServices['windows'] })
  const host = new PluginHost(join(folder, 'plugins'))
  host.setBridge(createPluginHostBridge({ application: services, voice: service, spatial: timed }))

  await connection.connect({ address: `127.0.0.1:${talkers.port}`, nickname: 'Ada' })
  await delay(3000)
  const alone = await measureWork()
  await host.install(writePlugin(folder, talkers.clientIds))
  await host.enable('carousel')
  await delay(3000)
  lateMs.length = 0
  const placing = await measureWork()
  const calls = lateMs.length / SECONDS
  lateMs.sort((a, b) => a - b)

  await host.disable('carousel')
  await connection.shutdown()
  await shutdown(voice.controller)
  ending.abort()
  talkers.close()
  rmSync(folder, { recursive: true, force: true })
  return [
    { name: `${PEOPLE} people are placed`, value: calls / PEOPLE, unit: 'times a second', aim: '60' },
    { name: 'the main thread for that', value: placing - alone, unit: '% of a core', aim: 'under 5' },
    {
      name: 'from the call to the gain, for 99 in 100',
      value: lateMs[Math.floor(0.99 * lateMs.length)]!,
      unit: 'ms',
      aim: 'under 20',
    },
  ]
}

/** The share of a core that the main thread takes. */
async function measureWork(): Promise<number> {
  const [workBefore, since] = [mainThreadMs(), performance.now()]
  await delay(1000 * SECONDS)
  return (100 * (mainThreadMs() - workBefore)) / (performance.now() - since)
}

function mainThreadMs(): number {
  const [nanoseconds] = readFileSync(`/proc/self/task/${process.pid}/schedstat`, 'utf8').split(' ')
  return Number(nanoseconds) / 1e6
}

function writePlugin(folder: string, clientIds: number[]): string {
  const plugin = join(folder, 'carousel')
  mkdirSync(plugin)
  const manifest = { id: 'carousel', name: 'Carousel', version: '1.0.0', entry: 'index.js' }
  writeFileSync(
    join(plugin, 'manifest.json'),
    JSON.stringify({ ...manifest, permissions: ['voice.spatial'] }),
  )
  const code = `
    let timer
    export function activate({ voice }) {
      let [placed, since] = [0, performance.now()]
      timer = setInterval(() => {
        for (; placed < (performance.now() - since) * 0.06; placed += 1) {
          for (const [at, clientId] of ${JSON.stringify(clientIds)}.entries()) {
            const angle = placed / 60 + at
            const y = performance.timeOrigin + performance.now()
            voice.setClientPose(clientId, { x: 10 * Math.sin(angle), y, z: 10 * Math.cos(angle) })
          }
        }
      }, 4)
    }
    export const deactivate = () => clearInterval(timer)`
  writeFileSync(join(plugin, 'index.js'), code)
  return plugin
}

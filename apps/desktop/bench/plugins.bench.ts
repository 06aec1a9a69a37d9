import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { setTimeout as delay } from 'node:timers/promises'
import { createAudioEngine } from '@brondal/voice-engine/engine.ts'
import type { VoiceConnection } from '@brondal/voice-engine/messages.ts'
import { newSoundServer } from '../../../scripts/pulseaudio.ts'
import type { PluginHostBridge } from '../src/plugins/bridge/bridge.ts'
import { PluginHost } from '../src/plugins/host.ts'
import { createSession } from '../src/session/service.ts'
import { newTestIdentity } from '../src/session/test-session.ts'
import { findGaps, record } from '../src/testing/headset-sounds.ts'
import { hertzOf, startTalkers } from './talkers.ts'

const TALKERS = 2
const LISTENED_MS = 20_000
const PLACED_MS = 10_000

/** Each does what it does again and again, as long as it lives. */
const NUISANCES = {
  loops: 'export const activate = () => setImmediate(() => { for (;;); })',
  floods: `export const activate = ({ voice }) => setInterval(() => {
    for (let count = 0; count < 2000; count += 1) voice.setClientPose(count, { x: 1, z: 1 }).catch(() => {})
  })`,
  fills: `export const activate = () => setImmediate(() => { for (const all = []; ; ) all.push(Buffer.alloc(1e6, 1)) })`,
}
const GAME = `export const activate = ({ voice }) => setInterval(() => {
  const y = performance.timeOrigin + performance.now()
  for (let count = 1; count <= 50; count += 1) voice.setClientPose(count, { x: Math.random(), y, z: 1 })
}, 1000 / 60)`

const folder = mkdtempSync(join(tmpdir(), 'plugins-'))
const lateMs: number[] = []
const setClientPose = async (_: number, { y = 0 }) => {
  lateMs.push(performance.timeOrigin + performance.now() - y)
}
const host = new PluginHost(join(folder, 'plugins'))
host.setBridge({ setClientPose, pluginStopped() {} } as unknown as PluginHostBridge)

/** What plugins cost those who talk, and the main loop. */
export default async function () {
  const alone = await listen()
  // The host ends them after a while.
  const again = ({ id }: { id: string }) => void host.enable(id).catch(() => {})
  host.onFailed(again)
  for (const [id, code] of Object.entries(NUISANCES)) {
    await install(id, code)
    again({ id })
  }
  const disturbed = await listen()
  for (const id of Object.keys(NUISANCES)) await host.disable(id)

  await install('game', GAME)
  await host.enable('game')
  await delay(2000)
  lateMs.length = 0
  const before = process.threadCpuUsage()
  await delay(PLACED_MS)
  const { user, system } = process.threadCpuUsage(before)
  await host.disable('game')
  rmSync(folder, { recursive: true })

  lateMs.sort((a, b) => a - b)
  const figures = ({ gapMs, loopMs }: typeof alone, when: string) => [
    { name: `missing speech in 20 s ${when}`, value: gapMs, unit: 'ms', aim: 'as without them' },
    { name: `the main loop is late ${when}`, value: loopMs, unit: 'ms at most', aim: 'as without them' },
  ]
  return [
    ...figures(alone, 'without plugins'),
    ...figures(disturbed, 'while one loops, one floods and one fills its memory'),
    {
      name: 'a plugin places 50 people 60 times a second',
      value: (user + system) / 10 / PLACED_MS,
      unit: '% of a core in the main thread, without what places them',
      aim: 'under 5',
    },
    {
      name: 'from its call until it is heard here, 99 in 100',
      value: lateMs[Math.floor(lateMs.length * 0.99)]!,
      unit: 'ms',
      aim: 'under 20',
    },
  ]
}

async function install(id: string, code: string): Promise<void> {
  const source = join(folder, id)
  mkdirSync(source)
  const permissions = ['voice.spatial']
  const manifest = { id, name: id, version: '1', permissions, entry: 'main.js' }
  writeFileSync(join(source, 'manifest.json'), JSON.stringify(manifest))
  writeFileSync(join(source, 'main.js'), code)
  await host.install(source)
}

/** How much of steady tones is missing, and how long the main loop keeps others waiting. */
async function listen() {
  const sound = newSoundServer()
  await sound.start()
  process.env.PULSE_SERVER = sound.address
  await sound.plugHeadset('ada')
  const talkers = await startTalkers(TALKERS)
  const { model, service } = createSession({ connectionId: '', broadcast() {}, followers: [] })
  await service.connect({ address: `127.0.0.1:${talkers.port}`, nickname: 'ada' }, newTestIdentity('ada'))
  const engine = createAudioEngine()
  await engine.initialize()
  await engine.set_playback_device('ma-pulse-out:ada-ears')
  engine.bind(model.client!.getNativeHandle() as VoiceConnection)
  for (const clientId of talkers.clientIds) engine.register_client(clientId, { volume: 1, latencyMs: null })
  talkers.talk(TALKERS)
  await delay(3000)

  const loop = monitorEventLoopDelay({ resolution: 5 })
  loop.enable()
  const stop = record(sound.address, 'ada-ears.monitor')
  await delay(LISTENED_MS)
  const gaps = findGaps(stop(), [hertzOf(0), hertzOf(1)])
  loop.disable()

  await engine.finalize()
  await service.disconnect()
  talkers.close()
  await sound.close()
  return { gapMs: gaps.reduce((sum, gap) => sum + gap, 0), loopMs: loop.max / 1e6 }
}

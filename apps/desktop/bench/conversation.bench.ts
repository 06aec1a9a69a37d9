/*
 * Lets voice engines in this process talk through a local voice server and the virtual headsets of
 * a sound server. First it measures the work of the voice threads with different numbers of
 * talkers, then the gaps in what Bert hears while the main loop is blocked. After the talkers fall
 * silent, Ada joins for the delay from mouth to ear and for the time that a mute takes. The order
 * matters, as each stage uses the people and sounds that the one before left behind. Thread times
 * come from /proc.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { setTimeout as delay } from 'node:timers/promises'
import { createAudioEngine } from '@brondal/voice-engine/engine.ts'
import type { VoiceConnection } from '@brondal/voice-engine/messages.ts'
import { UNCHOSEN_LATENCY_MS } from '@brondal/voice-engine/players/jitter-defaults.ts'
import { connectTestClient } from '@brondal/voice-server/testing/test-client.ts'
import { newSoundServer } from '../../../scripts/pulseaudio.ts'
import { createSession } from '../src/session/service.ts'
import { newTestIdentity } from '../src/session/test-session.ts'
import { beep, findGaps, listenForBeeps, median, record } from '../src/testing/headset-sounds.ts'
import { hertzOf, startTalkers } from './talkers.ts'

const TALKERS = 25
const WORK_MS = 20_000
const GAP_MINUTES = Number(process.env.MINUTES ?? 10)
const BEEPS = 20
const MUTES = 30

const sound = newSoundServer()

/** Voice from mouth to ear: through the engine, the voice server and devices that nobody hears. */
export default async function () {
  await sound.start()
  // The PulseAudio library looks here for its server, so this has to be set before the first
  // engine opens a device.
  process.env.PULSE_SERVER = sound.address
  const talkers = await startTalkers(TALKERS)
  const bert = await enter('bert', talkers.port)
  for (const clientId of talkers.clientIds) bert.hear(clientId)

  const work: number[] = []
  // The first round only warms up.
  for (const count of [TALKERS, 0, 5, TALKERS]) {
    talkers.talk(count)
    if (count > 0) await bert.speak()
    else bert.engine.close_gate()
    // Without anything to play, the speakers go to rest after 10 s.
    await delay(count > 0 ? 3000 : 12_000)
    work.push(await measureWork())
  }
  // In the order of the rounds above, without the first.
  const [, alone, few, many] = work
  // The last round goes on: all talkers and Bert's own microphone are still open while this
  // listens.
  const gaps = await listenWhileBusy()

  // From here Ada's beeps have to be the only sound in Bert's ears, or the listener would take a
  // talker for a beep.
  talkers.talk(0)
  bert.engine.close_gate()
  const ada = await enter('ada', talkers.port)
  bert.hear(ada.clientId)
  await ada.speak()
  const late = await measureLateness()
  const mutes = await measureMutes(ada, talkers.port)

  for (const { leave } of [ada, bert]) await leave()
  talkers.close()
  await sound.close()
  return [
    { name: 'from mouth to ear', value: late, unit: 'ms', aim: 'under 100' },
    { name: 'both threads while nobody talks', value: alone!, unit: '% of a core', aim: 'under 1' },
    { name: 'while 5 people and we talk', value: few!, unit: '% of a core', aim: 'under 12' },
    { name: `while ${TALKERS} people and we talk`, value: many!, unit: '% of a core', aim: 'under 20' },
    { name: `gaps in ${GAP_MINUTES} minutes of that`, value: gaps.length, unit: 'gaps', aim: 'at most 5' },
    { name: 'the longest of them', value: Math.max(0, ...gaps), unit: 'ms', aim: 'at most 20' },
    { name: 'from a mute to the last frame', value: mutes.plain, unit: 'ms at most', aim: 'under 20' },
    {
      name: 'the same in the midst of a new microphone',
      value: mutes.switching,
      unit: 'ms at most',
      aim: 'under 20',
    },
  ]
}

type Person = Awaited<ReturnType<typeof enter>>

/** Somebody with a headset of their own. */
async function enter(nickname: string, port: number) {
  await sound.plugHeadset(nickname)
  const { model, service } = createSession({ connectionId: '', broadcast() {}, followers: [] })
  await service.connect({ address: `127.0.0.1:${port}`, nickname }, newTestIdentity(nickname))
  const engine = createAudioEngine()
  await engine.initialize()
  await engine.set_capture_device(`ma-pulse-in:${nickname}-mouth`)
  await engine.set_playback_device(`ma-pulse-out:${nickname}-ears`)
  engine.configure_microphone({
    volume: 1,
    voiceActivation: null,
    noiseSuppressionStrength: 100,
    autoGain: false,
    echoCancellation: false,
  })
  // The handle is that of the session's client, so the connect has to come first.
  engine.bind(model.client!.getNativeHandle() as VoiceConnection)
  return {
    engine,
    clientId: service.ownClientId(),
    hear: (clientId: number) =>
      engine.register_client(clientId, { volume: 1, latencyMs: UNCHOSEN_LATENCY_MS }),
    speak: () => engine.open_gate({ audience: 'channel', decision: engine.decision() }),
    async leave() {
      await engine.finalize()
      await service.disconnect()
    },
  }
}

/** The share of a core that the threads of voice take. */
async function measureWork(): Promise<number> {
  const [workBefore, since] = [threadMs(), performance.now()]
  await delay(WORK_MS)
  // Divided by the time that really passed, since a delay may end late. 2,400 ms of work in 20,000
  // ms are 12 %.
  return (100 * (threadMs() - workBefore)) / (performance.now() - since)
}

function threadMs(): number {
  const threads = readdirSync('/proc/self/task').map((id) => `/proc/self/task/${id}`)
  // Threads are told apart by their names alone. One that is renamed without "audio" or "link"
  // would drop out of the figures without an error.
  const ofVoice = threads.filter((thread) => /audio|link/.test(readFileSync(`${thread}/comm`, 'utf8')))
  return ofVoice.reduce((sum, thread) => {
    // The first number is the time spent on a processor, in nanoseconds, which is finer than the
    // ticks of a stat file.
    const [nanoseconds] = readFileSync(`${thread}/schedstat`, 'utf8').split(' ')
    return sum + Number(nanoseconds) / 1e6
  }, 0)
}

/** What is missing while the main loop is held up again and again. */
async function listenWhileBusy(): Promise<number[]> {
  const stop = record(sound.address, 'bert-ears.monitor')
  const end = performance.now() + GAP_MINUTES * 60_000
  while (performance.now() < end) {
    const since = performance.now()
    // The empty loop is the load: it blocks the main loop for 250 ms, then the delay frees it for
    // 100 ms, so it is held up for about 70 % of the time.
    while (performance.now() - since < 250);
    await delay(100)
  }
  const samples = stop()
  const tones = Array.from({ length: TALKERS }, (_, talker) => hertzOf(talker))
  return findGaps(samples, tones)
}

async function measureLateness(): Promise<number> {
  const stopBeeping = beep(sound.address, 'ada-voice')
  // A device that was idle starts late.
  await delay(3000)
  const mouth = listenForBeeps(sound.address, 'ada-mouth')
  const ears = listenForBeeps(sound.address, 'bert-ears.monitor')
  await delay(BEEPS * 1000)
  for (const { close } of [mouth, ears]) close()
  stopBeeping()
  // Each beep at the mouth is paired with the next one at the ears: said at 1,000 and heard at
  // 1,080 gives 80 ms. This holds while the delay stays below the second between two beeps. A beep
  // with no later one is left out.
  const late = mouth.heardAt.flatMap((saidAt) => {
    const heardAt = ears.heardAt.find((at) => at > saidAt)
    return heardAt ? heardAt - saidAt : []
  })
  return median(late)
}

async function measureMutes({ engine, speak }: Person, port: number) {
  const listener = await connectTestClient(port, 'Listener')
  let heardAt = 0
  listener.connection.callback_voice_data = (data) => {
    // Empty data does not count as a frame, so it cannot make a mute look late.
    if (data.length > 0) heardAt = performance.now()
  }
  async function measure(disturb = () => {}): Promise<number> {
    const waits: number[] = []
    for (let count = 0; count < MUTES; count += 1) {
      await speak()
      // The wait grows from 200 to 263 ms and starts again, so the mutes fall on different points
      // in the rhythm of the frames.
      await delay(200 + 7 * (count % 10))
      disturb()
      // With a disturbance, the mute comes 0 to 29 ms after the change of microphone began, and so
      // meets it at different stages.
      await delay(count)
      const mutedAt = performance.now()
      engine.close_gate()
      // Time for late frames to arrive. The wait is negative if the last frame came before the
      // mute, and the worst round counts.
      await delay(200)
      waits.push(heardAt - mutedAt)
    }
    return Math.max(...waits)
  }
  const plain = await measure()
  const microphones = ['ada', 'bert'].map((name) => `ma-pulse-in:${name}-mouth`)
  return {
    plain,
    switching: await measure(() => {
      // Swaps the two in place, so each call takes the microphone that is not in use, beginning
      // with Bert's. The change is not awaited, as the mute has to fall into it.
      microphones.reverse()
      void engine.set_capture_device(microphones[0]!)
    }),
  }
}

import type { AudioEngine } from '@brondal/voice-engine/engine.ts'
import { createLatestNews } from '@brondal/voice-engine/latest-news.ts'
import { createSoundLoop } from '@brondal/voice-engine/sound-loop.ts'
import { memoryDevices } from '@brondal/voice-engine/testing/memory-devices.ts'
import { loudness, tone } from '@brondal/voice-engine/testing/sounds.ts'
import { createFarSpeaker } from '@brondal/voice-engine/testing/speech.ts'
import { onTestFinished, vi } from 'vitest'
import { createClientEvents } from '../../protocol/client-events.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { clearRemoteState } from '../../session/leaving/reset.ts'
import { listenTo } from '../../session/staying/client-events.ts'
import { hearNews } from '../../session/staying/hear-news.ts'
import { openTestSession } from '../../session/test-session.ts'
import { createTestClient, type TestAnswer } from '../../session/testing.ts'
import { createClientAudio } from '../client-audio.ts'
import { createPlayers } from '../controller/players.ts'
import { createSending } from '../controller/sending.ts'
import { createPlaces } from '../places.ts'
import { createVoiceBinding } from './binding.ts'
import { followVoices } from './follow.ts'
import type { Hearing } from './hearing.ts'
import { createPeople } from './people.ts'

const OWN_ID = 1
const OWN_CHANNEL = 1n

/** All that the engine does, without a thread. Its time passes with `run`. */
async function memoryEngine() {
  const { clock, ears, openSoundSystem } = memoryDevices()
  const { news, on, introduce, forget, forgetAll, player } = createLatestNews()
  const loop = createSoundLoop({ now: clock.now, news, loadBackend: async () => openSoundSystem })
  onTestFinished(loop.end)
  await loop.set_playback_device('ears')
  const state = { isInitialized: true, bindings: 0, codec: 0 }
  const volumes = new Map<number, number>()
  function bind(): void {
    forgetAll()
    loop.bind(null, ++state.bindings)
  }
  const engine: Partial<AudioEngine> = {
    decision: () => state.bindings,
    set_encoder_codec: (codec) => Object.assign(state, { codec }),
    on,
    initialized: () => state.isInitialized,
    get_state: (clientId) => player(clientId)?.state,
    bind,
    register_client(clientId, playback) {
      introduce(clientId)
      volumes.set(clientId, playback.volume)
      loop.register_client(clientId, playback, 0)
    },
    register_clients(playbacks) {
      for (const [clientId, playback] of playbacks) engine.register_client!(clientId, playback)
    },
    unregister_client(clientId) {
      forget(clientId)
      loop.unregister_client(clientId)
    },
  }
  function fail(): void {
    state.isInitialized = false
    bind()
    news.streams_changed(null, null)
  }
  return { engine: engine as AudioEngine, loop, news, clock, ears, state, volumes, fail }
}

/** Ada's evening: a server that says what the test wants, and all that she hears of it. Needs fake timers. */
export async function openEvening(answer?: TestAnswer) {
  const { engine, loop, news, clock, ears, state, volumes, fail } = await memoryEngine()
  const { session, log } = openTestSession('Ada', [followVoices(() => service)])
  const { model } = session
  const core = { engine, controller: {} as Hearing['controller'] }
  const controller = {
    ...createPlayers(core),
    ...createSending(core),
    isInitialized: engine.initialized,
  } as Partial<Hearing['controller']> as Hearing['controller']

  const service = {} as Hearing['service']
  /** To the pages. */
  const told: unknown[] = []
  const hearing = {
    controller,
    service,
    connection: { pluginSession: () => session } as Partial<Hearing['connection']>,
    broadcast: (_, payload) => void told.push(payload),
  } as Hearing
  const operations = {
    servedSession: () => (model.state === 'connected' ? session : null),
    isServingTab: () => controller.isAttachedTo(model.client?.getNativeHandle() as never),
    async ensureSharedNativeVoice() {
      state.isInitialized = true
      return controller
    },
    checkWhereabouts() {},
    checkRightToTalk() {},
    isWhispering: () => false,
    syncNativeSend: async () => void (await operations.ensureNativeVoiceController()),
    ...createClientAudio(hearing),
    ...createPlaces(hearing),
    ...createVoiceBinding(hearing),
    ...createPeople(hearing),
  }
  Object.assign(service, operations)

  let events = createClientEvents(console)
  async function connect(serverId = 'home') {
    clearRemoteState(session)
    events = createClientEvents(console)
    const handle = { _voice_connection: { connect_audio() {}, lines_read: 0 } }
    const client = Object.assign(createTestClient({ id: OWN_ID, answer }), {
      on: events.on,
      getNativeHandle: () => handle as never,
    })
    listenTo(session, client)
    const serverInfo = { uniqueId: serverId, address: '' } as typeof model.serverInfo
    Object.assign(model, { client, serverInfo, state: 'connected', ownChannelId: OWN_CHANNEL })
    await operations.ensureNativeVoiceController()
  }
  await connect()

  const far = createFarSpeaker(OWN_ID, tone(440))
  const speech = Array.from({ length: 50 }, (_, count) => far.say(count).data)
  let heardMs = 0
  ears.sound = (block) => {
    if (loudness(block) > 0.05) heardMs += 10
  }

  /** These people talk for a while, and then it is silent. Answers how long something was heard. */
  async function talk(clientIds: number[], durationMs: number, { isWhisper = false } = {}): Promise<number> {
    heardMs = 0
    const from = Math.ceil(clock.now() / 20)
    for (let at = 0; at * 20 <= durationMs; at += 1) {
      const data = at * 20 === durationMs ? new Uint8Array() : speech[at % speech.length]!
      for (const clientId of clientIds) {
        loop.heard({ clientId, codec: 4, isWhisper, count: (from + at) & 0xffff, data, road: 'datagram' })
        if (at % 5 === 0) events.emit('voiceHeard', { clientId, isWhisper })
      }
      await run(20)
    }
    await run(1000)
    return heardMs
  }

  async function run(durationMs: number): Promise<void> {
    for (let ms = 0; ms < durationMs; ms += 10) {
      clock.run(10)
      await vi.advanceTimersByTimeAsync(10)
    }
  }

  /** What the server says. */
  function tell(command: string, row: NotifyRow): void {
    hearNews(session, command, row)
  }

  return {
    session,
    model,
    log,
    told,
    service: operations,
    controller,
    news,
    state,
    volumes,
    fail,
    connect,
    talk,
    run,
    tell,
    enter(clientId: number, uniqueId: string, channelId = OWN_CHANNEL) {
      const row = { clid: `${clientId}`, ctid: `${channelId}`, client_unique_identifier: uniqueId }
      tell('notifycliententerview', { ...row, client_nickname: uniqueId })
    },
  }
}

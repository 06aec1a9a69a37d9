import type { AudioEngine } from '../engine.ts'
import { createLatestNews } from '../latest-news.ts'
import type { Audience } from '../messages.ts'
import type { SoundLoop } from '../sound.ts'
import { createSoundLoop } from '../sound-loop.ts'
import { memoryDevices } from './memory-devices.ts'

/**
 * All that the audio thread does, without a thread and on devices in memory, whose time passes with the timers. The sound
 * server has "mouth" and "ears" from the beginning, ALSA only what leads there.
 */
export function createMemoryEngine() {
  const pulse = memoryDevices()
  const alsa = memoryDevices()
  alsa.unplug(alsa.mouth)
  alsa.unplug(alsa.ears)
  alsa.plugInput('ma-alsa-in:default', { driver: 'ALSA' })
  alsa.plugOutput('ma-alsa-out:default', { driver: 'ALSA' })
  const latest = createLatestNews()
  let loop: SoundLoop | null = null
  let ticking: NodeJS.Timeout | undefined
  let isReady = false
  let closings = 0
  /** The way of the microphone to others. */
  const gate = {
    /** Whoever hears it now. */
    openFor: null as Audience | null,
    /** Everybody who has heard it, one after the other. */
    heardBy: [] as Audience[],
    waitsForSpeech: false,
    isDeafened: false,
  }
  /** How loud people are, by their client ids. */
  const volumes = new Map<number, number>()

  function end(): Promise<void> | undefined {
    clearInterval(ticking)
    const ended = loop?.end()
    loop = null
    isReady = false
    latest.silence()
    return ended
  }

  const own: Partial<AudioEngine> = {
    async initialize() {
      const told = new Promise<void>((resolve) => latest.on('devices_changed', () => resolve()))
      loop = createSoundLoop({
        now: pulse.clock.now,
        news: latest.news,
        loadBackend: async (backend) => (backend === 'alsa' ? alsa : pulse).openSoundSystem,
      })
      ticking = setInterval(() => {
        for (const { clock } of [pulse, alsa]) clock.run(10)
      }, 10).unref()
      await told
      isReady = true
    },
    initialized: () => isReady,
    finalize: async () => end(),

    on: latest.on,
    available_devices: latest.devices,
    streams: latest.streams,
    get_state: (clientId) => latest.player(clientId)?.state,

    bind() {
      closings += 1
      gate.openFor = null
      latest.forgetAll()
      loop?.bind(null, closings)
    },
    register_client(clientId, playback) {
      latest.introduce(clientId)
      volumes.set(clientId, playback.volume)
      loop?.register_client(clientId, playback, 0)
    },
    register_clients(playbacks) {
      for (const [clientId, playback] of playbacks) own.register_client!(clientId, playback)
    },
    unregister_client(clientId) {
      latest.forget(clientId)
      loop?.unregister_client(clientId)
    },
    set_deafened(isDeafened) {
      gate.isDeafened = isDeafened
      loop?.set_deafened(isDeafened)
    },

    decision: () => closings,
    async open_gate(opening) {
      gate.openFor = opening.audience
      gate.heardBy.push(opening.audience)
      await loop?.open_gate(opening, 0)
    },
    close_gate() {
      closings += 1
      gate.openFor = null
      loop?.close_gate(closings)
    },
    configure_microphone(settings) {
      gate.waitsForSpeech = settings.voiceActivation !== null
      loop?.configure_microphone(settings)
    },
  }
  /** All else is for the loop as it is. */
  const engine = new Proxy(own as AudioEngine, {
    get: (_, name: keyof SoundLoop & keyof AudioEngine) =>
      own[name] ?? ((...order: never[]) => (loop?.[name] as (...order: never[]) => never)?.(...order)),
  })

  return {
    engine,
    gate,
    volumes,
    pulse,
    alsa,
    news: latest.news,
    hear: (frame: Parameters<SoundLoop['heard']>[0]) => loop?.heard(frame),
    /** The thread ends by itself. */
    fail: end,
  }
}

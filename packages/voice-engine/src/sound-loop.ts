import type { NativeAudioBackend } from '@brondal/shared/audio/records.ts'
import { gatherCounts } from './counts.ts'
import type { OpenSoundSystem } from './device.ts'
import { createStreams } from './devices/streams.ts'
import type { AudioNews, VoiceSender } from './messages.ts'
import { createMicrophone } from './microphone/microphone.ts'
import { createPlayers } from './players/players.ts'
import { createRecording } from './recording/recording.ts'
import type { SoundCore, SoundLoop } from './sound.ts'
import { createClicks } from './sounds/clicks.ts'
import { createComfortNoise } from './sounds/comfort-noise.ts'
import { createSounds } from './sounds/sounds.ts'
import { createSpeakers } from './speakers.ts'

type Needs = {
  now(): number
  news: AudioNews
  loadBackend(backend: NativeAudioBackend): Promise<OpenSoundSystem>
  /** Takes in what others have said by now: it may be due in the next block. */
  hearAll?(): void
}

/** All that the audio thread does, without a thread. */
export function createSoundLoop({ now, news, loadBackend, hearAll }: Needs) {
  let voices: VoiceSender | null = null
  let isDeafened = false
  const core: SoundCore = {
    now,
    news: withChanges(news, {
      counted: gatherCounts(news.counted),
      own_talking(isTalking) {
        clicks.ownTalking(isTalking)
        news.own_talking(isTalking)
      },
      player_changed(clientId, state, isWhispering) {
        clicks.playerChanged(clientId, state)
        news.player_changed(clientId, state, isWhispering)
      },
    }),
    say: (frame) => voices?.say(frame),
    speakers: setThatCalls(() => speakers.wake()),
    transmitted: null,
    taps: setThatCalls(() => speakers.wake()),
    runSpeakers: () => streams.runSpeakers(),
    restSpeakers: () => streams.restSpeakers(),
    runMicrophone: (until) => streams.runMicrophone(until),
    openInput: (deviceId, hear) => streams.openInput(deviceId, hear),
  }
  const speakers = createSpeakers(core)
  const players = createPlayers(core)
  const microphone = createMicrophone(core)
  const sounds = createSounds(core)
  const clicks = createClicks(core)
  const comfortNoise = createComfortNoise(core)
  const recording = createRecording(core)
  const streams = createStreams({
    news: core.news,
    hear: (block) => microphone.hear(block),
    fill(block, voices) {
      hearAll?.()
      speakers.fill(block, voices)
    },
    loadBackend,
  })

  function bind(to: VoiceSender | null, closing: number): void {
    // The end of what is being said still goes to those who heard it.
    microphone.close_gate(closing)
    microphone.forgetLeavings()
    sounds.stop_transmit_sound()
    players.unregisterAll()
    voices = to
    followServer()
  }
  const followServer = () => comfortNoise.setListening(voices !== null && !isDeafened)

  return {
    ...players,
    ...microphone,
    ...sounds,
    ...recording,
    ...streams,
    set_deafened(to) {
      isDeafened = to
      players.set_deafened(to)
      followServer()
    },
    set_playback_device(id) {
      // Whether blocks come shows only while it runs.
      speakers.wake()
      return streams.set_playback_device(id)
    },
    set_master_volume: speakers.set_master_volume,
    configure_listening(settings) {
      clicks.configure(settings)
      comfortNoise.setDecibels(settings.comfortNoiseDb)
      streams.setMonoSound(settings.monoSound)
    },
    bind,
    left(clientId, line) {
      players.left(clientId, line)
      microphone.left(clientId, line)
    },
    async end() {
      bind(null, Infinity)
      await streams.close()
      speakers.close()
    },
  } satisfies SoundLoop
}

/** The news are the far end of a port, and have no properties that could be copied. */
const withChanges = (news: AudioNews, changes: Partial<AudioNews>): AudioNews =>
  Object.create(news, Object.getOwnPropertyDescriptors(changes))

/** Calls `added` for each member that comes. */
function setThatCalls<Member>(added: () => void): Set<Member> {
  const set = new Set<Member>()
  set.add = (member) => {
    Set.prototype.add.call(set, member)
    added()
    return set
  }
  return set
}

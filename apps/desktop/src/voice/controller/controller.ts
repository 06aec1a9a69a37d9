import type { PersistedAudioPreferences } from '@brondal/shared/audio/records.ts'
import type { AudioEngine } from '@brondal/voice-engine/engine.ts'
import type { ClientPlayback, Opening, VoiceConnection } from '@brondal/voice-engine/messages.ts'
import { UNCHOSEN_LATENCY_MS } from '@brondal/voice-engine/players/jitter-defaults.ts'
import { type Listeners, listeners } from '../../application/listeners.ts'
import { DEFAULT_AUDIO_DEVICE_PREFERENCES } from '../audio-preferences.ts'
import { type Place, RIGHT_HERE } from './gains.ts'

/**
 * The one audio engine, and what this process knows of it. It knows no server tab. `follow-engine.ts` says what becomes
 * of the engine's news.
 */
export type VoiceController = {
  engine: AudioEngine
  /** What people chose, as the engine has learned it last. */
  settings: PersistedAudioPreferences
  /** Whether the microphone waits for speech, by whichever mode is chosen. */
  waitsForSpeech: boolean

  /** The last one that the engine was told of. It counts until the gate is closed, or another server is bound. */
  opening: Opening | null
  /** The engine knows what really leaves, so lamps have nothing to guess. */
  isOwnTalking: boolean

  /** The server that people speak and listen on. */
  connection: VoiceConnection | null
  /** Who is told what is heard there. */
  news: VoiceNews | null
  /** How often another server was bound. */
  bindings: number
  /** The people on it by their client ids, and how each of them sounds. */
  people: Map<number, Person>

  onRecordingFull: Listeners
}

/** What is heard on the bound server, for the lamps in its tree. */
export type VoiceNews = {
  talking(clientId: number, isTalking: boolean): void
  whispering(clientId: number, isWhispering: boolean): void
  ownTalking(isTalking: boolean): void
}

export type Person = {
  volume: number
  muted: boolean
  /** It stays as loud as its server plays it. */
  isMusicBot: boolean
  latencyMs: ClientPlayback['latencyMs']
  pluginGain: number
  place: Place
  /** What the engine was told last. Null before their introduction. */
  playback: ClientPlayback | null
  isTalking: boolean
  isWhispering: boolean
  lastAudibleAt: number
}

export const NEW_PERSON: Person = {
  volume: 100,
  muted: false,
  isMusicBot: false,
  latencyMs: UNCHOSEN_LATENCY_MS,
  pluginGain: 1,
  place: RIGHT_HERE,
  playback: null,
  isTalking: false,
  isWhispering: false,
  lastAudibleAt: -Infinity,
}

export const createVoiceController = (engine: AudioEngine): VoiceController => ({
  engine,
  settings: DEFAULT_AUDIO_DEVICE_PREFERENCES,
  waitsForSpeech: false,
  opening: null,
  isOwnTalking: false,
  connection: null,
  news: null,
  bindings: 0,
  people: new Map(),
  onRecordingFull: listeners(),
})

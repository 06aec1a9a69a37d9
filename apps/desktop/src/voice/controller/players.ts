import { isDeepStrictEqual } from 'node:util'
import type { ClientPlayback, VoiceConnection } from '@brondal/voice-engine/messages.ts'
import { PlayerState } from '@brondal/voice-engine/messages.ts'
import {
  IMPLICIT_CLIENT_LATENCY_MS,
  MIN_JITTER_LATENCY_MS,
  UNCHOSEN_LATENCY_MS,
} from '@brondal/voice-engine/players/jitter-defaults.ts'
import { isSpeakingPlayerState } from '@brondal/voice-engine/players/player-state.ts'
import type { VoiceEngine } from '../../session/model/voice-engine.ts'
import type { ControllerCore, PlayerOperations } from '../contract.ts'
import { describeRxStall, readVoiceStats } from './diagnostics.ts'
import { createGainLog } from './gain-log.ts'
import { computeEffectiveVoiceGain, type Place, RIGHT_HERE } from './gains.ts'

const MOST_PLUGIN_GAIN = 1.6
/** Nobody hears a smaller change, of how loud somebody is and of the side they are on. */
const SMALLEST_CHANGE: Place = { gain: 0.01, pan: 0.04 }

/** What is heard on the bound server, for the lamps in its tree. */
export type VoiceNews = {
  talking(clientId: number, isTalking: boolean): void
  whispering(clientId: number, isWhispering: boolean): void
  ownTalking(isTalking: boolean): void
}

export type PlayerControls = PlayerOperations &
  Omit<VoiceEngine, 'isContinuousTransmit'> & {
    /** The news come until another server is bound. */
    attachConnection(connection: VoiceConnection, news?: VoiceNews): void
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
const NEW_PERSON: Person = {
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

/** The people on the bound server, and how each of them sounds. */
export function createPlayers({ engine }: ControllerCore): PlayerControls {
  const people = new Map<number, Person>()
  const gainLog = createGainLog()
  /** Those whose place the engine has yet to learn. */
  const moved = new Set<number>()
  let connection: VoiceConnection | null = null
  let news: VoiceNews | undefined
  let bindings = 0
  let boost = 1
  let hasAutoVolume = false

  function personWith(clientId: number): Person {
    const person = people.get(clientId) ?? { ...NEW_PERSON }
    people.set(clientId, person)
    return person
  }

  function change(clientId: number, changes: Partial<Person>): void {
    const person = Object.assign(personWith(clientId), changes)
    if (person.playback) introduce(clientId, person)
  }

  function setClientPlace(clientId: number, place: Place): void {
    const person = personWith(clientId)
    if (!hasMoved(person.place, place)) return
    person.place = place
    if (moved.size === 0) queueMicrotask(tellMoves)
    moved.add(clientId)
  }
  /** A plugin may move everybody 60 times a second. */
  function tellMoves(): void {
    const playbacks = new Map<number, ClientPlayback>()
    for (const clientId of moved) {
      const person = people.get(clientId)
      const playback = person?.playback && newPlayback(clientId, person)
      if (playback) playbacks.set(clientId, playback)
    }
    moved.clear()
    if (playbacks.size > 0) engine.register_clients(playbacks)
  }

  /** The engine learns all at once, and hears only of what is new. */
  function introduce(clientId: number, person: Person): void {
    const playback = newPlayback(clientId, person)
    if (playback) engine.register_client(clientId, playback)
  }
  function newPlayback(clientId: number, person: Person): ClientPlayback | undefined {
    const loudness = { ...person, boost }
    const playback = {
      volume: computeEffectiveVoiceGain(loudness),
      latencyMs: person.latencyMs,
      isLevelled: hasAutoVolume && !person.isMusicBot,
      pan: person.place.pan,
    }
    if (isDeepStrictEqual(playback, person.playback)) return
    person.playback = playback
    gainLog.note(clientId, loudness)
    return playback
  }

  function forget(clientId: number): void {
    people.delete(clientId)
    gainLog.forget(clientId)
  }

  function serve(to: VoiceConnection | null, hearing?: VoiceNews): void {
    for (const clientId of people.keys()) forget(clientId)
    connection = to
    news = hearing
    bindings += 1
  }

  engine.on('player_changed', (clientId, state, whispers) => {
    const person = people.get(clientId)
    if (!person) return
    const isTalking = isSpeakingPlayerState(state)
    const isWhispering = isTalking && whispers
    if (isTalking || person.isTalking) person.lastAudibleAt = Date.now()
    if (isTalking !== person.isTalking) news?.talking(clientId, isTalking)
    if (isWhispering !== person.isWhispering) news?.whispering(clientId, isWhispering)
    Object.assign(person, { isTalking, isWhispering })
  })
  engine.on('own_talking', (isTalking) => news?.ownTalking(isTalking))
  engine.on('streams_changed', () => {
    // An engine that has ended by itself has forgotten the server.
    if (connection && !engine.initialized()) serve(null)
  })

  return {
    attachConnection(to, hearing?: VoiceNews) {
      if (to === connection) return
      serve(to, hearing)
      engine.bind(to)
    },
    detachConnection() {
      if (!connection) return
      serve(null)
      engine.bind(null)
    },
    isAttachedTo: (other) => other === connection,
    setEncoderCodec: (codec) => engine.set_encoder_codec(codec === 5 ? 5 : 4),

    ensureVoiceClient(clientId) {
      if (connection) introduce(clientId, personWith(clientId))
    },
    unregisterVoiceClient(clientId) {
      if (people.get(clientId)?.playback) engine.unregister_client(clientId)
      forget(clientId)
    },

    setClientLocalAudio(clientId, { volume, muted, latencyMs, isMusicBot }) {
      change(clientId, {
        ...(isMusicBot !== undefined && { isMusicBot }),
        ...(volume !== undefined && { volume }),
        ...(muted !== undefined && { muted }),
        ...(latencyMs !== undefined && { latencyMs: readLatency(latencyMs) }),
      })
    },
    setClientVolume(clientId, gain) {
      if (Number.isNaN(gain)) return
      change(clientId, { pluginGain: Math.max(0, Math.min(MOST_PLUGIN_GAIN, gain)) })
    },
    setClientPlace,
    placeEverybody(placeOf) {
      for (const clientId of people.keys()) setClientPlace(clientId, placeOf(clientId))
    },
    setPlaybackBoostPercent(percent) {
      boost = percent / 100
      for (const clientId of people.keys()) change(clientId, {})
    },

    setAutoVolume(isOn) {
      hasAutoVolume = isOn
      for (const clientId of people.keys()) change(clientId, {})
    },

    hasVoiceClient: (clientId) => !!people.get(clientId)?.playback,
    isOutOfEarshot: (clientId) => people.get(clientId)?.place.gain === 0,
    isClientBuffering: (clientId) => engine.get_state(clientId) === PlayerState.BUFFERING,
    isClientAudiblyTalking: (clientId) => !!people.get(clientId)?.isTalking,
    isClientWhispering: (clientId) => !!people.get(clientId)?.isWhispering,
    describeRxStall: (clientId, talkingSince) =>
      engine.initialized() ? describeRxStall(clientId, people.get(clientId), talkingSince) : undefined,
    getVoiceStatsSnapshot: () => ({ ...readVoiceStats(connection), connectionBind: bindings }),
  }
}

/** Silence is always told: nobody is nearly silent for good. */
function hasMoved(from: Place, to: Place): boolean {
  if (from.gain === to.gain && from.pan === to.pan) return false
  if (from.gain === 0 || to.gain === 0 || to === RIGHT_HERE) return true
  return (
    Math.abs(from.gain - to.gain) >= SMALLEST_CHANGE.gain ||
    Math.abs(from.pan - to.pan) >= SMALLEST_CHANGE.pan
  )
}

/** Exactly the implicit latency means that none was chosen. */
function readLatency(latencyMs: number): ClientPlayback['latencyMs'] {
  if (latencyMs === IMPLICIT_CLIENT_LATENCY_MS) return UNCHOSEN_LATENCY_MS
  return Math.max(MIN_JITTER_LATENCY_MS, latencyMs)
}

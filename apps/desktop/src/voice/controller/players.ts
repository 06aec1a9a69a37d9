import { isDeepStrictEqual } from 'node:util'
import type { ClientLocalAudio } from '@brondal/shared/audio/records.ts'
import type { ClientPlayback, VoiceConnection } from '@brondal/voice-engine/messages.ts'
import {
  IMPLICIT_CLIENT_LATENCY_MS,
  MIN_JITTER_LATENCY_MS,
  UNCHOSEN_LATENCY_MS,
} from '@brondal/voice-engine/players/jitter-defaults.ts'
import { keptBeside } from '../../application/kept.ts'
import { NEW_PERSON, type Person, type VoiceController, type VoiceNews } from './controller.ts'
import { createGainLog } from './gain-log.ts'
import { computeEffectiveVoiceGain, type Place, RIGHT_HERE } from './gains.ts'

const MOST_PLUGIN_GAIN = 1.6
/** Nobody hears a smaller change, of how loud somebody is and of the side they are on. */
const SMALLEST_CHANGE: Place = { gain: 0.01, pan: 0.04 }

type LocalAudio = Pick<ClientLocalAudio, 'volume' | 'muted' | 'latencyMs'> & { isMusicBot?: boolean }

const gainLogOf = keptBeside((_: VoiceController) => createGainLog())
/** Those whose place the engine has yet to learn. */
const movedOf = keptBeside((_: VoiceController) => new Set<number>())

/** The news come until another server is bound. */
export function attachConnection(controller: VoiceController, to: VoiceConnection, news: VoiceNews): void {
  forgetServer(controller)
  Object.assign(controller, { connection: to, news })
  controller.engine.bind(to)
}

export function detachConnection(controller: VoiceController): void {
  if (!controller.connection) return
  forgetServer(controller)
  controller.engine.bind(null)
}

export function forgetServer(controller: VoiceController): void {
  for (const clientId of controller.people.keys()) forget(controller, clientId)
  Object.assign(controller, { connection: null, news: null })
  controller.bindings += 1
}

/** Introduces somebody to the engine, with all that is known of how they should sound. */
export function ensureVoiceClient(controller: VoiceController, clientId: number): void {
  if (controller.connection) introduce(controller, clientId, personWith(controller, clientId))
}

export const hasVoiceClient = ({ people }: VoiceController, clientId: number) =>
  !!people.get(clientId)?.playback

export function unregisterVoiceClient(controller: VoiceController, clientId: number): void {
  if (hasVoiceClient(controller, clientId)) controller.engine.unregister_client(clientId)
  forget(controller, clientId)
}

export function setClientLocalAudio(
  controller: VoiceController,
  clientId: number,
  { volume, muted, latencyMs, isMusicBot }: LocalAudio,
): void {
  change(controller, clientId, {
    ...(isMusicBot !== undefined && { isMusicBot }),
    ...(volume !== undefined && { volume }),
    ...(muted !== undefined && { muted }),
    ...(latencyMs !== undefined && { latencyMs: readLatency(latencyMs) }),
  })
}

/** From 0 to 1.6, as a plugin wants it. */
export function setClientVolume(controller: VoiceController, clientId: number, gain: number): void {
  if (Number.isNaN(gain)) return
  change(controller, clientId, { pluginGain: Math.max(0, Math.min(MOST_PLUGIN_GAIN, gain)) })
}

/** Whatever a plugin or people have set counts beside it. */
export function setClientPlace(controller: VoiceController, clientId: number, place: Place): void {
  const person = personWith(controller, clientId)
  if (!hasMoved(person.place, place)) return
  person.place = place
  const moved = movedOf(controller)
  if (moved.size === 0) queueMicrotask(() => tellMoves(controller))
  moved.add(clientId)
}

/** Asks anew where everybody is heard who has been introduced. */
export function placeEverybody(controller: VoiceController, placeOf: (clientId: number) => Place): void {
  for (const clientId of controller.people.keys()) setClientPlace(controller, clientId, placeOf(clientId))
}

/** People have changed how loud all others are. */
export function soundAnew(controller: VoiceController): void {
  for (const clientId of controller.people.keys()) change(controller, clientId, {})
}

function personWith({ people }: VoiceController, clientId: number): Person {
  const person = people.get(clientId) ?? { ...NEW_PERSON }
  people.set(clientId, person)
  return person
}

function change(controller: VoiceController, clientId: number, changes: Partial<Person>): void {
  const person = Object.assign(personWith(controller, clientId), changes)
  if (person.playback) introduce(controller, clientId, person)
}

function forget(controller: VoiceController, clientId: number): void {
  controller.people.delete(clientId)
  gainLogOf(controller).forget(clientId)
}

/** The engine learns all at once, and hears only of what is new. */
function introduce(controller: VoiceController, clientId: number, person: Person): void {
  const playback = newPlayback(controller, clientId, person)
  if (playback) controller.engine.register_client(clientId, playback)
}

/** A plugin may move everybody 60 times a second. */
function tellMoves(controller: VoiceController): void {
  const moved = movedOf(controller)
  const playbacks = new Map<number, ClientPlayback>()
  for (const clientId of moved) {
    const person = controller.people.get(clientId)
    const playback = person?.playback && newPlayback(controller, clientId, person)
    if (playback) playbacks.set(clientId, playback)
  }
  moved.clear()
  if (playbacks.size > 0) controller.engine.register_clients(playbacks)
}

function newPlayback(
  controller: VoiceController,
  clientId: number,
  person: Person,
): ClientPlayback | undefined {
  const { playbackBoost, autoVolume } = controller.settings
  const loudness = { ...person, boost: playbackBoost / 100 }
  const playback = {
    volume: computeEffectiveVoiceGain(loudness),
    latencyMs: person.latencyMs,
    isLevelled: autoVolume && !person.isMusicBot,
    pan: person.place.pan,
  }
  if (isDeepStrictEqual(playback, person.playback)) return
  person.playback = playback
  gainLogOf(controller).note(clientId, loudness)
  return playback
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

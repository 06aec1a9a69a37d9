/*
 * Plays a sound file to the person alone, or sends it to whoever their speech would reach. Both
 * ways need a path and a voice controller, and throw a Failure without them. Sending may have to
 * wait for the controller, so each request leaves a token with the voice: a later sound or a stop
 * replaces it, and the outdated request ends quietly.
 */
import { keptBeside } from '../application/kept.ts'
import { Failure } from '../i18n/failure.ts'
import { speechAudience } from './audience.ts'
import { playLocalSoundFile, playTransmitSoundFile } from './controller/sounds.ts'
import { usesNativeVoice } from './served-tab.ts'
import { ensureNativeVoiceController } from './server/binding.ts'
import { ensureSharedNativeVoice, getSharedNativeVoice } from './shared-voice.ts'
import type { Voice } from './voice.ts'

// Sound files that people hear, or send to others.

type Sound = { path?: string; volume?: number }
export type LocalSound = Sound & { mayOverlap?: boolean }
export type TransmitSound = Sound & { hearLocal?: boolean; muteMic?: boolean }

export async function playLocalSound(voice: Voice, { path, volume, mayOverlap }: LocalSound): Promise<void> {
  const file = readPath(path)
  const loudness = readVolume(volume)
  // Also the end for negative volumes and for those that are no number.
  if (loudness === 0) return
  // Not forced, so soon after a failed opening a sound fails at once and does not try the engine
  // again.
  const controller = await ensureSharedNativeVoice(voice, { force: false })
  if (!controller) throw new Failure('sounds.playbackNotReady')
  await playLocalSoundFile(controller, file, loudness, mayOverlap)
}

/**
 * Tokens are compared by identity, so one empty object never passes for another.
 */
const transmitOf = keptBeside((_: Voice) => ({ last: {} }))

export async function playTransmitSound(
  voice: Voice,
  { path, volume, hearLocal, muteMic }: TransmitSound,
): Promise<void> {
  const file = readPath(path)
  ensureOthersMayHear(voice)
  if (!usesNativeVoice(voice)) throw new Failure('sounds.nativeVoiceOff')
  const transmit = {}
  // Set only after the checks above, so a refused request does not call off an earlier one that
  // still waits.
  transmitOf(voice).last = transmit
  const controller = await ensureNativeVoiceController(voice)
  if (!controller) throw new Failure('sounds.nativeVoiceNotReady')

  // People may have changed their mind while the controller was being opened.
  if (transmitOf(voice).last !== transmit) return
  ensureOthersMayHear(voice)
  // Asked after the wait, so the sound goes to those whom speech reaches now.
  const audience = speechAudience(voice)
  if (!audience) throw new Failure('serverError.noWhisperTargets')
  await playTransmitSoundFile(controller, {
    file,
    volume: readVolume(volume),
    hearLocal: hearLocal !== false,
    muteMic: muteMic === true,
    audience,
  })
}

export function stopTransmitSound(voice: Voice): void {
  // Replaced even without an open controller, which is what drops a sound still waiting for one.
  transmitOf(voice).last = {}
  getSharedNativeVoice(voice)?.engine.stop_transmit_sound()
}

function ensureOthersMayHear({ connection }: Voice): void {
  if (connection.getTransmitConnectionId()) return
  // Any cause other than being away is told as a muted microphone.
  throw new Failure(connection.isAway() ? 'sounds.away' : 'sounds.microphoneMuted')
}

function readPath(path = ''): string {
  const file = path.trim()
  if (!file) throw new Failure('sounds.pathMissing')
  return file
}

/** From 0 to 1. Plugins may send anything. */
const readVolume = (volume = 1) => Math.max(0, Math.min(1, Number(volume) || 0))

/*
 * Binds one voice to the functions that the rest of the application may call, so callers never
 * have to pass the voice themselves. The members forward their arguments to neighbouring files and
 * hand back the result, except two that are taken from the voice as they are. Nothing is decided
 * or stored here, so two services made from one voice act on the same state.
 */
import type { WhisperHoldBinding, WhisperTarget } from '@brondal/shared/whisper/records.ts'
import { forgetPluginVolumes, setPluginClientMuted, setPluginClientVolume } from './client-audio.ts'
import { setDeafened, setMuted } from './muting.ts'
import { followPlaces, placesChanged } from './places.ts'
import { getPersistedAudioPreferences } from './preferences.ts'
import { servedSession } from './served-tab.ts'
import {
  type LocalSound,
  playLocalSound,
  playTransmitSound,
  stopTransmitSound,
  type TransmitSound,
} from './soundboard.ts'
import { setPttHeld } from './talk-mode.ts'
import type { Voice } from './voice.ts'
import { closeMicrophone, endWhisperHold, keepFromChannel, startWhisper } from './whisper/hold.ts'
import { configureWhisperHoldBindings, onWhisperAuxHold } from './whisper/lists.ts'

/**
 * Derived from the factory, so a member that is added or changed below reaches callers without a
 * second declaration.
 */
export type AppVoice = ReturnType<typeof createVoiceService>

/** What other folders ask of voice, each with the function that answers it. */
export const createVoiceService = (voice: Voice) => ({
  // Keys, and the menu of the tray.
  setPttHeld: (isHeld: boolean) => setPttHeld(voice, isHeld),
  configureWhisperHoldBindings: (lists: WhisperHoldBinding[]) => configureWhisperHoldBindings(voice, lists),
  onWhisperAuxHold: (listId: string, isHeld: boolean) => onWhisperAuxHold(voice, listId, isHeld),
  keepFromChannel: (isKeyDown: boolean) => keepFromChannel(voice, isKeyDown),
  closeMicrophone: () => closeMicrophone(voice),
  setMuted: (isMuted: boolean) => setMuted(voice, isMuted),
  setDeafened: (isDeafened: boolean) => setDeafened(voice, isDeafened),

  // Plugins.
  startWhisper: (target: WhisperTarget) => startWhisper(voice, target),
  // Passes no list id on, so a caller cannot ask for the hold of one particular list to end.
  stopWhisper: () => endWhisperHold(voice),
  playLocalSound: (sound: LocalSound) => playLocalSound(voice, sound),
  // Rejects when others cannot hear the sound, but resolves without playing if it was stopped or
  // replaced while the engine opened.
  playTransmitSound: (sound: TransmitSound) => playTransmitSound(voice, sound),
  // Also drops a sound that still waits for its controller, not just one that is playing.
  stopTransmitSound: () => stopTransmitSound(voice),
  setPluginClientVolume: (target: string, clientId: number, gain: number, owner?: string) =>
    setPluginClientVolume(voice, target, clientId, gain, owner),
  setPluginClientMuted: (target: string, clientId: number, muted: boolean) =>
    setPluginClientMuted(voice, target, clientId, muted),
  forgetPluginVolumes: (owner: string) => forgetPluginVolumes(voice, owner),
  onVoiceRebound: voice.onVoiceRebound,

  // Where people are heard.
  followPlaces: (placeOf: Voice['placeOf']) => followPlaces(voice, placeOf),
  placesChanged: (clientId?: number) => placesChanged(voice, clientId),
  servedSession: () => servedSession(voice),
  getPersistedAudioPreferences: () => getPersistedAudioPreferences(voice),
  onOptionsChanged: voice.onOptionsChanged,
})

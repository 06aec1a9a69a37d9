import type { AudioDeviceSelection } from '@brondal/shared/audio/devices.ts'
import type { ClientLocalAudio, PersistedAudioPreferences } from '@brondal/shared/audio/records.ts'
import type { OutgoingVoiceFrame, VoiceState } from '@brondal/shared/voice/records.ts'
import type { AudioEngine } from '@brondal/voice-engine/engine.ts'
import type { Audience, Opening, TransmittedSound, VoiceConnection } from '@brondal/voice-engine/messages.ts'
import type { Listeners } from '../application/listeners.ts'
import type { VoiceEngine } from '../session/model/voice-engine.ts'
import type { ServerTabs } from '../session/server-tabs.ts'
import type { Session } from '../session/session.ts'
import type { Tell } from '../windows/broadcast.ts'
import type { Place } from './controller/gains.ts'

/**
 * Voice in the main process: one controller for the whole application, lent to one server tab at a time.
 *
 * `controller/` knows the audio engine and no tab. The files beside it know what people chose, and when they speak.
 * `server/` binds the controller to the session of the tab that people speak and listen in.
 *
 * Below stands what they ask of each other, under the file whose factory answers it. A factory may return more than
 * that. It reaches the other files only through this record, so a test can put something else in their place.
 */
export type Voice = {
  connection: ServerTabs
  broadcast: Tell
  /** What people chose. `persistDevicePreferences` stores it. */
  choices: PersistedAudioPreferences
  controller: NativeVoiceController
  service: VoiceService
}

/** What the files of `controller/` are made of. */
export type ControllerCore = { engine: AudioEngine; controller: NativeVoiceController }

// ── controller/, joined in controller.ts ────────────────────────────────────

// lifecycle.ts
export type LifecycleOperations = {
  /** Settles when people can be introduced and the gate be opened. It waits for no device: sound begins with the first. */
  initialize(): Promise<void>
  isInitialized(): boolean
  /** Whether there are speakers. Without them the engine does not count as open. */
  isAudible(): boolean
  /** Whether the microphone's blocks come. */
  isCaptureLive(): boolean
  shutdown(): Promise<void>
}

// microphone-settings.ts
export type MicrophoneOperations = {
  /** All that is stored of volumes and of how the microphone is treated. */
  applySettings(choices: PersistedAudioPreferences): void
  /** Whether the microphone waits for speech, by whichever mode is chosen. */
  setVoiceActivation(isOn: boolean): void
  startMicLevelMonitor(device: AudioDeviceSelection, hear: (level: number) => void): Promise<void>
  stopMicLevelMonitor(): void
}

// sending.ts
export type SendingOperations = {
  /** The number that an opening carries. Read it before you decide. */
  sendDecision(): number
  /** Null ends speech with the next block, whatever device is being opened. */
  setSendEnabled(opening: Opening | null): Promise<void>
  isSendEnabled(): boolean
  /** Silences all people at once. */
  setDeafened(isDeafened: boolean): void
}

// players.ts, gains.ts
export type PlayerOperations = {
  attachConnection(connection: VoiceConnection): void
  detachConnection(): void
  isAttachedTo(connection: VoiceConnection): boolean
  /** Introduces somebody to the engine, with all that is known of how they should sound. */
  ensureVoiceClient(clientId: number): void
  unregisterVoiceClient(clientId: number, options?: { forgetLocalAudio?: boolean }): void
  setEncoderCodec(codec: number): void
  setClientLocalAudio(
    clientId: number,
    patch: Omit<ClientLocalAudio, 'clientId'> & { isMusicBot?: boolean },
  ): void
  /** From 0 to 1.6, as a plugin wants it. */
  setClientVolume(clientId: number, gain: number): void
  /** Whatever a plugin or people have set counts beside it. */
  setClientPlace(clientId: number, place: Place): void
  /** Asks anew where everybody is heard who has been introduced. */
  placeEverybody(placeOf: (clientId: number) => Place): void
  setPlaybackBoostPercent(percent: number): void
  /** Whether all people are brought to one level, before anything else makes them louder or quieter. */
  setAutoVolume(isOn: boolean): void
  getVoiceStatsSnapshot(): VoiceStatsSnapshot
}
export type VoiceStatsSnapshot = {
  pingMs: number | null
  /** How often another server was bound: its bytes count from 0. */
  connectionBind: number
  voiceBytesReceived: number
  voiceBytesSent: number
  jitterMs: number
}

// sounds.ts, recording.ts
export type SoundOperations = {
  playLocalSoundFile(path: string, volume: number, mayOverlap?: boolean): Promise<void>
  playTransmitSoundFile(sound: TransmittedSound): Promise<void>
  stopTransmitSound(): void
  startWavRecording(): Promise<void>
  /** A complete WAV file, or null when nothing was recorded. */
  stopWavRecording(): Promise<Uint8Array | null>
  isWavRecording(): boolean
}

export type NativeVoiceController = VoiceEngine &
  LifecycleOperations &
  MicrophoneOperations &
  SendingOperations &
  PlayerOperations &
  SoundOperations

// ── The files beside it, joined in service.ts ───────────────────────────────

// shared-voice.ts, state.ts
type SharedVoiceOperations = {
  /** Null before the controller is initialised. Opens nothing. */
  getSharedNativeVoice(): NativeVoiceController | null
  /** Null where pages play voices, and after a failure. Not forced, it leaves a failure alone for a while. */
  ensureSharedNativeVoice(options?: { force?: boolean }): Promise<NativeVoiceController | null>
  getState(): VoiceState
  broadcastState(): void
  /** Another tab is served, or the same one after a new connect. */
  onVoiceRebound: Listeners
}

// send-decision.ts, whisper/
type SpeechOperations = {
  /**
   * Decides anew whether the microphone sends, and to whom. Whoever changes something that this depends on calls it.
   * Silence takes effect before it returns; an opening may have to wait.
   */
  syncNativeSend(options?: { force?: boolean }): Promise<void>
  /** Whom speech is for. Null while a whisper finds none of its people: then it is for nobody. */
  speechAudience(): Audience | null
}

// preferences.ts, apply-settings.ts, devices/
type DeviceOperations = {
  persistDevicePreferences(): void
  /** Opens what people chose, or what comes closest. Does nothing where that is open and its blocks come. */
  openChosenDevices(): Promise<void>
}

// client-audio.ts
type ClientAudioOperations = {
  /** Tells the controller how people should sound, as stored for the server of the tab that it serves. */
  pushClientLocalAudio(): void
  /** Forgets what was stored by client id alone: ids are given out again. */
  dropUnresolvedClientLocalAudio(): void
  reapplyPluginClientAudio(): void
}

// places.ts
export type PlaceOperations = {
  /** Who decides where people are heard. They are asked before anybody is introduced. */
  followPlaces(placeOf: (session: Session, clientId: number) => Place): void
  /** Of one person on the heard server, or of everybody there. */
  placesChanged(clientId?: number): void
  applyPlace(session: Session, clientId: number): void
}

// soundboard.ts
type SoundboardOperations = { stopTransmitSound(): void }

// server/
type ServerVoiceOperations = {
  /** False where pages play voices. */
  usesNativeVoice(): boolean
  /** Binds the controller to the tab that it is to serve, and opens it where needed. Null when that fails. */
  ensureNativeVoiceController(): Promise<NativeVoiceController | null>
  /** Introduces everybody on that server again. */
  rewarmNativeVoiceClients(): void
  /** A frame that a page has encoded, on its way to the tab that people speak in. */
  sendVoiceFrame(frame: OutgoingVoiceFrame, audience: Audience): void
}

export type VoiceService = SharedVoiceOperations &
  SpeechOperations &
  DeviceOperations &
  ClientAudioOperations &
  PlaceOperations &
  SoundboardOperations &
  ServerVoiceOperations

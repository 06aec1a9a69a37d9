import type { PersistedAudioPreferences } from '@brondal/shared/audio/records.ts'
import type { VoiceOptions } from '@brondal/shared/audio/voice-options.ts'
import type { WhisperTarget } from '@brondal/shared/whisper/records.ts'
import { type Listeners, listeners } from '../application/listeners.ts'
import type { NativeProtocolClient } from '../protocol/client.ts'
import type { ServerTabs } from '../session/server-tabs.ts'
import type { Session } from '../session/session.ts'
import type { Tell } from '../windows/broadcast.ts'
import { AudioDevicePreferencesService } from './audio-preferences.ts'
import type { VoiceController } from './controller/controller.ts'
import { type Place, RIGHT_HERE } from './controller/gains.ts'

/**
 * What the parts of voice share in the main process. What one of them alone needs, it keeps beside (`keptBeside`).
 * There is one controller for the whole application, and it serves one server tab at a time: the one that people speak
 * in, else one to listen to.
 *
 * The files beside this one are about speaking, and about what people choose. What is done runs one way: a held key
 * (`talk-mode.ts`) or whisper (`whisper/`) asks for the decision whether people are heard, and by whom
 * (`send-decision.ts`), and that opens and closes the gate (`controller/sending.ts`). `server/` has the people whom we
 * hear. What follows from all that happens in the tabs stands in `events.ts`.
 */
export type Voice = {
  connection: ServerTabs
  broadcast: Tell
  controller: VoiceController
  /** What people chose. `persistDevicePreferences` stores it in the file. */
  choices: PersistedAudioPreferences
  file: AudioDevicePreferencesService

  /** Whether people hold the key to talk, or have let go of it only just now. */
  isPttHeld: boolean
  /** People let go of the key with their last word. The microphone closes a moment later. */
  pttClosing: NodeJS.Timeout | undefined
  whisper: {
    /** What a page or a plugin has set for the next hold. */
    chosen: Whisper | null
    /** By the list whose key is held. What was begun with a click has no list. */
    holds: Map<string | undefined, Whisper>
    /** The last one of them. Until people let go, nobody else hears them. */
    held: Whisper | null
    /** While that of any list is down, whatever comes of it. A moment later, people read why nobody hears them. */
    keyDown: NodeJS.Timeout | undefined
    /** The server finds nobody for it. */
    isRefused: boolean
  }
  /** The windows in which people hear themselves, each by what tells its end. */
  testing: Set<AbortSignal>

  /** Whose tab the controller serves by now. */
  served: Session | null
  /** Another tab is served, or the same one after a new connect. */
  onVoiceRebound: Listeners
  onOptionsChanged: Listeners<[options: VoiceOptions]>

  /** How people have set others, by server and unique id: client ids are given out again. */
  clientAudio: Map<string, ClientAudio>
  /** Contacts who are silent on every server, by unique id, with the visits in which people listen to them after all. */
  silenced: Map<string, Set<string>>
  /** Where people are heard. */
  placeOf(session: Session, clientId: number): Place
}

export type ClientAudio = { volume: number; muted: boolean; latencyMs: number }

export type Whisper = {
  /** As people see it. */
  target: WhisperTarget
  people: WhisperPeople
  /** How many there are to be, found or not. */
  targetCount: number
  /** The tab on which it was chosen, where that was done for this once. */
  connectionId?: string
}

/** Whom a whisper is for, by what lasts: after a reconnect their client ids belong to somebody else. */
export type WhisperPeople = {
  serverKey: string
  uids: string[]
  channelIds: number[]
  /** Those of whom we know the id alone, such as people out of view. It counts while the connection lasts. */
  strangers: number[]
  /** The connection on which they were chosen. */
  client: NativeProtocolClient | null
}

type Needs = Pick<Voice, 'connection' | 'broadcast' | 'controller'> & { settingsFolder: string }

export function createVoice({ settingsFolder, ...needs }: Needs): Voice {
  const file = new AudioDevicePreferencesService(settingsFolder)
  return {
    ...needs,
    choices: file.get(),
    file,
    isPttHeld: false,
    pttClosing: undefined,
    whisper: { chosen: null, holds: new Map(), held: null, keyDown: undefined, isRefused: false },
    testing: new Set(),
    served: null,
    onVoiceRebound: listeners(),
    onOptionsChanged: listeners(),
    clientAudio: new Map(),
    silenced: new Map(),
    placeOf: () => RIGHT_HERE,
  }
}

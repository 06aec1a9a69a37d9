import type { Session } from '../../session/session.ts'
import type { ClientAudio } from '../client-audio.ts'
import type { PlayerControls } from '../controller/players.ts'
import type { Speaking } from '../speaking.ts'

// What the files about hearing others ask of each other, beside the contract, under the file whose factory answers it.

// voice/client-audio.ts
type ClientSoundOperations = {
  /** Tells the controller how one person should sound, before it introduces them. */
  applyClientAudio(session: Session, clientId: number, uniqueId: string): void
  /** All that people have set on this server, whether or not it is about somebody who is there. */
  clientAudioOnServer(session: Session): ClientAudio[]
  /** Whether somebody is silent on every server. */
  hasSilenced(): boolean
  isTurnedOff(session: Session, clientId: number): boolean
}

// binding.ts
type BindingOperations = { channelChanged(session: Session, channelId: bigint): void }

// people.ts
export type PeopleOperations = {
  introduceChannel(session: Session): void
  /** Somebody is there, has moved, or is another one by now. */
  clientChanged(session: Session, clientId: number): void
  clientLeft(session: Session, clientId: number): void
  voiceHeard(session: Session, clientId: number): void
}

export type Hearing = Speaking & {
  controller: PlayerControls
  service: ClientSoundOperations & BindingOperations & PeopleOperations
}

/*
 * Plays sound files through the engine, for oneself or for others, and turns its errors into
 * failures that people can read.
 */
import { sounds } from '@brondal/shared/i18n/sentences/de/sounds.ts'
import type { TextParams } from '@brondal/shared/i18n/translator.ts'
import type { TransmittedSound } from '@brondal/voice-engine/messages.ts'
import { Failure } from '../../i18n/failure.ts'
import type { VoiceController } from './controller.ts'

export const playLocalSoundFile = (
  { engine }: VoiceController,
  path: string,
  volume: number,
  mayOverlap?: boolean,
) => inWords(engine.playback_sound(path, volume, mayOverlap))

export const playTransmitSoundFile = ({ engine }: VoiceController, sound: TransmittedSound) =>
  inWords(engine.transmit_sound(sound))

/** The audio thread only names the sentence that people are to read. */
async function inWords(playing: Promise<void>): Promise<void> {
  try {
    await playing
  } catch (error) {
    // For a known sentence, the cause carries its parameters. For other errors, the whole error
    // becomes the cause, so that the log can still tell what happened.
    const { message, cause } = error as Error
    if (isSentence(message)) throw new Failure(message, cause as TextParams)
    throw new Failure('sounds.playbackUnavailable', {}, { cause: error })
  }
}

/**
 * Own keys only: a message such as "toString" must not pass.
 */
const isSentence = (key: string): key is keyof typeof sounds => Object.hasOwn(sounds, key)

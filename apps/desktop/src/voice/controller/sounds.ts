import { sounds } from '@brondal/shared/i18n/sentences/de/sounds.ts'
import type { TextParams } from '@brondal/shared/i18n/translator.ts'
import { Failure } from '../../i18n/failure.ts'
import type { ControllerCore, SoundOperations } from '../contract.ts'

export function createSounds({
  engine,
}: ControllerCore): Pick<
  SoundOperations,
  'playLocalSoundFile' | 'playTransmitSoundFile' | 'stopTransmitSound'
> {
  return {
    playLocalSoundFile: (...sound) => inWords(engine.playback_sound(...sound)),
    playTransmitSoundFile: (sound) => inWords(engine.transmit_sound(sound)),
    stopTransmitSound: () => engine.stop_transmit_sound(),
  }
}

/** The audio thread only names the sentence that people are to read. */
async function inWords(playing: Promise<void>): Promise<void> {
  try {
    await playing
  } catch (error) {
    const { message, cause } = error as Error
    if (isSentence(message)) throw new Failure(message, cause as TextParams)
    throw new Failure('sounds.playbackUnavailable', {}, { cause: error })
  }
}

const isSentence = (key: string): key is keyof typeof sounds => Object.hasOwn(sounds, key)

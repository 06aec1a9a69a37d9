import type { SoundOrders, TransmittedSound } from '../messages.ts'
import type { SoundCore } from '../sound.ts'
import { addTo, createFileSource, mixInto } from './file-source.ts'
import { openSoundFile } from './sound-file.ts'
import { unplayable } from './unplayable.ts'

/** The end of what was sent leaves with the next blocks of the microphone. */
const MICROPHONE_RESTS_AFTER_MS = 100

/** Sounds that others hear, one at a time. */
export function createTransmission(core: SoundCore) {
  let preparing: Transmission | null = null
  let playing: Transmission | null = null

  function noteEnd(): void {
    playing = null
    core.news.transmit_sound_ended()
  }

  return {
    async transmit_sound(sound) {
      preparing?.stop()
      const next = prepare(core, sound)
      preparing = next
      try {
        await next.ready
      } catch (error) {
        next.stop()
        // Stopped meanwhile, it is nobody's trouble.
        if (preparing !== next) return
        preparing = null
        throw error
      }
      if (preparing !== next) return
      preparing = null
      playing?.stop()
      playing = next
      next.begin(noteEnd)
    },

    stop_transmit_sound() {
      preparing?.stop()
      preparing = null
      if (!playing) return
      playing.stop()
      noteEnd()
    },
  } satisfies Partial<SoundOrders>
}

type Transmission = ReturnType<typeof prepare>

function prepare(core: SoundCore, { file, volume, hearLocal, muteMic, audience }: TransmittedSound) {
  const microphone = new AbortController()
  const sent = openSoundFile(file, 'wav')
  const heard = hearLocal && volume > 0 ? openSoundFile(file, 'wav') : null
  let transmitted: SoundCore['transmitted'] = null

  async function getReady(): Promise<void> {
    await Promise.all([sent.ready, heard?.ready])
    await core.runMicrophone(microphone.signal).catch((error) => {
      core.news.logged('warn', `[native-voice] no microphone to send a sound with: ${error}`)
      throw unplayable('sounds.microphoneNotReady')
    })
  }
  function releaseMicrophone(): void {
    setTimeout(() => microphone.abort(), MICROPHONE_RESTS_AFTER_MS).unref()
  }

  return {
    ready: getReady(),
    begin(ended: () => void): void {
      const source = createFileSource({
        file: sent,
        volume,
        mix: mixInto,
        ended() {
          releaseMicrophone()
          ended()
        },
      })
      transmitted = { audience, muteMic, source }
      core.transmitted = transmitted
      if (heard) core.speakers.add(createFileSource({ file: heard, volume, mix: addTo }))
    },
    stop(): void {
      // What comes next may be for other people.
      if (core.transmitted === transmitted) core.transmitted = null
      sent.close()
      heard?.close()
      if (transmitted) releaseMicrophone()
      else microphone.abort()
    },
  }
}

import { CHANNELS, SAMPLE_RATE } from '../device.ts'
import { type ListeningSettings, PlayerState } from '../messages.ts'
import type { SoundCore, Source } from '../sound.ts'

const VOLUME = 0.15
const LENGTH = 0.03 * SAMPLE_RATE
const FADES_WITHIN = 0.005 * SAMPLE_RATE

/** Tell people when their own microphone or that of somebody else opens and closes, as a radio does. */
export function createClicks(core: Pick<SoundCore, 'speakers' | 'transmitted'>) {
  const opened = createClick(core, 1500)
  const closed = createClick(core, 900)
  const speakers = new Set<number>()
  let isOwnOpen = false
  let settings: Pick<ListeningSettings, 'ownClicks' | 'otherClicks'> = {
    ownClicks: false,
    otherClicks: false,
  }

  return {
    configure(to: typeof settings): void {
      settings = to
    },

    ownTalking(isTalking: boolean): void {
      // A sound for others opens no microphone.
      const isOpen = isTalking && !core.transmitted
      if (isOpen !== isOwnOpen && settings.ownClicks) (isOpen ? opened : closed)()
      isOwnOpen = isOpen
    },

    /** Whoever only waits for the network is still speaking. */
    playerChanged(clientId: number, state: PlayerState): void {
      const wasOpen = speakers.has(clientId)
      if (state === PlayerState.PLAYING) speakers.add(clientId)
      if (state === PlayerState.STOPPED) speakers.delete(clientId)
      const isOpen = speakers.has(clientId)
      if (isOpen !== wasOpen && settings.otherClicks) (isOpen ? opened : closed)()
    },
  }
}

function createClick({ speakers }: Pick<SoundCore, 'speakers'>, hertz: number): () => void {
  const samples = Float32Array.from(
    { length: LENGTH },
    (_, at) => VOLUME * Math.exp(-at / FADES_WITHIN) * Math.sin((2 * Math.PI * hertz * at) / SAMPLE_RATE),
  )
  let next = 0
  const click: Source = {
    mix(block) {
      for (let at = 0; at < block.length && next < LENGTH; at += CHANNELS) {
        block[at]! += samples[next]!
        block[at + 1]! += samples[next]!
        next += 1
      }
      return next < LENGTH
    },
  }
  return () => {
    next = 0
    speakers.add(click)
  }
}

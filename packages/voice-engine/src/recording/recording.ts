import type { Recording, SoundCore, Tap } from '../sound.ts'
import { createTimeline } from './timeline.ts'

/** Records the own microphone together with all that is heard, whether or not the microphone is sent. */
export function createRecording(core: SoundCore) {
  let stop: (() => void) | null = null

  return {
    async start_recording() {
      if (stop) return
      const microphone = new AbortController()
      const timeline = createTimeline(core.now, core.news.recorded)
      const tap: Tap = { hearMicrophone: timeline.addTrack(), hearSpeakers: timeline.addTrack() }
      const stopThis = () => {
        core.taps.delete(tap)
        microphone.abort()
        timeline.finish()
        stop = null
      }
      stop = stopThis
      core.taps.add(tap)
      try {
        await core.runMicrophone(microphone.signal)
      } catch (error) {
        // Stopped meanwhile, it needs none.
        if (stop !== stopThis) return
        stopThis()
        throw error
      }
    },

    async stop_recording() {
      stop?.()
    },
  } satisfies Recording
}

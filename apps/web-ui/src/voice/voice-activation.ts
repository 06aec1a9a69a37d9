/** 100 ms: words begin before they are loud enough. */
const FRAMES_BEFORE = 5
/** Half a second: they end quietly, and the pauses between them are short. */
const QUIET_FRAMES = 25

/** Answers what is to be sent with each frame: nothing in silence, and with a word also the moment before it. */
export function createVoiceActivation(threshold: number) {
  let unheard: Float32Array[] = []
  let quietFrames = QUIET_FRAMES

  return (frame: Float32Array, level: number): Float32Array[] => {
    quietFrames = level >= threshold ? 0 : quietFrames + 1
    unheard.push(frame)
    if (quietFrames > QUIET_FRAMES) {
      unheard = unheard.slice(-FRAMES_BEFORE)
      return []
    }
    const spoken = unheard
    unheard = []
    return spoken
  }
}

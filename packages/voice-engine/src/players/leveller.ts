/** As loud as automatic gain makes our own microphone. */
const LEVEL = 0.1
/** What is quieter is a pause, and says nothing about how loud somebody speaks. */
const PAUSE_LEVEL = 0.01
const MOST_GAIN = 4
/** One sample in four tells enough. */
const MEASURED_EACH = 4
const LOUDEST_PEAK = 0.95
/** Which part of the way the level goes with each frame of 20 ms: up within a syllable, down within sentences. */
const RISE = 0.15
const FALL = 0.01

/** Makes one person as loud as all others, slowly enough that nobody hears it at work. */
export function createLeveller() {
  let level = LEVEL
  let gain = 1

  return (frame: Float32Array): void => {
    let sum = 0
    let peak = 0
    for (let at = 0; at < frame.length; at += MEASURED_EACH) {
      const sample = Math.abs(frame[at]!)
      sum += sample * sample
      if (sample > peak) peak = sample
    }
    const loudness = Math.sqrt((MEASURED_EACH * sum) / frame.length)
    if (loudness > PAUSE_LEVEL) level += (loudness - level) * (loudness > level ? RISE : FALL)

    const next = Math.min(MOST_GAIN, LEVEL / level, LOUDEST_PEAK / peak)
    amplify(frame, gain, next)
    gain = next
  }
}

/** Goes from one gain to another, since a jump would click. */
function amplify(frame: Float32Array, gain: number, to: number): void {
  const step = (to - gain) / frame.length
  for (let at = 0; at < frame.length; at += 1) {
    gain += step
    frame[at]! *= gain
  }
}

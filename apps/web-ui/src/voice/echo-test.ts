import { microphone } from '../audio/microphone.ts'

/** A little quieter than people speak. */
const LOUDNESS = 0.85

/**
 * Plays the system's microphone on its speakers, and nowhere else, until the signal. Fails when the microphone does, also
 * later on.
 */
export async function playBackMicrophone(signal: AbortSignal): Promise<void> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: microphone('') })
  const [track] = stream.getAudioTracks()
  const context = new AudioContext()
  const end = Promise.withResolvers<void>()
  signal.addEventListener('abort', () => end.resolve())
  track?.addEventListener('ended', () => end.reject(new Error('The microphone has gone.')))
  try {
    // People may have closed the dialog while it opened.
    if (signal.aborted) return
    new MediaStreamAudioSourceNode(context, { mediaStream: stream })
      .connect(new GainNode(context, { gain: LOUDNESS }))
      .connect(context.destination)
    context.resume().catch(end.reject)
    await end.promise
  } finally {
    track?.stop()
    await context.close().catch(() => {})
  }
}

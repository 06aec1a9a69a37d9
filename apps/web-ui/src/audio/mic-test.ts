import type { AudioDeviceSelection } from '@brondal/shared/audio/devices.ts'
import { audioLevelPercent, rms } from '@brondal/shared/audio/level-scale.ts'
import { brondalInvoke, brondalOn } from '../bridge/brondal.ts'
import { openMicrophone } from './microphone.ts'

type Hear = (level: number) => void

/**
 * Tells how loud a microphone is, from 0 to 100, until the signal. Fails when it does not open. The page can open only
 * what is in its own lists; the rest is up to the voice engine.
 */
export async function hearMicrophone(
  microphone: AudioDeviceSelection,
  { isNative, hear }: { isNative: boolean; hear: Hear },
  signal: AbortSignal,
): Promise<void> {
  await (isNative ? hearNative : hearInPage)(microphone, hear, signal)
}

async function hearNative(
  { id, name }: AudioDeviceSelection,
  hear: Hear,
  signal: AbortSignal,
): Promise<void> {
  const unfollow = brondalOn('voice.microphoneLevel', ({ level }) => hear(level))
  signal.addEventListener('abort', () => {
    unfollow()
    // This also ends a start that is still under way.
    brondalInvoke('voice.stopMicrophoneTest').catch(() => {})
  })
  await brondalInvoke('voice.startMicrophoneTest', { inputDeviceId: id, inputDeviceName: name })
}

/** Until the signal, others hear nothing of a test that the page does by itself. */
export function talkToNobody(signal: AbortSignal): void {
  // The answer is about a level that the page knows better.
  brondalInvoke('voice.startMicrophoneTest').catch(() => {})
  signal.addEventListener('abort', () => void brondalInvoke('voice.stopMicrophoneTest').catch(() => {}))
}

async function hearInPage(microphone: AudioDeviceSelection, hear: Hear, signal: AbortSignal): Promise<void> {
  talkToNobody(signal)
  const source = await openMicrophone(microphone, signal)
  const analyser = new AnalyserNode(source.context, { fftSize: 2048 })
  source.connect(analyser)
  const samples = new Float32Array(analyser.fftSize)
  function measure() {
    if (signal.aborted) return
    analyser.getFloatTimeDomainData(samples)
    hear(audioLevelPercent(rms(samples)))
    requestAnimationFrame(measure)
  }
  measure()
}

/** What a meter shows next: quickly up, slowly down. */
export function smoothLevel(shown: number, level: number): number {
  const kept = level >= shown ? 0.35 : 0.82
  return shown * kept + level * (1 - kept)
}

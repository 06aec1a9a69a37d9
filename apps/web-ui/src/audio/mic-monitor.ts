import type { AudioDeviceSelection } from '@brondal/shared/audio/devices.ts'
import { onSetting, readSetting } from '../settings/settings.ts'
import { openMicrophone } from './microphone.ts'
import { resolveBrowserOutputSinkId, setSink } from './output-sink.ts'

const VOLUME = 'brondal.settings.audio.microphoneVolume'

/** People hear a microphone on their speakers, as loud as it is set, until the signal. Fails when it does not open. */
export async function startMicMonitor(microphone: AudioDeviceSelection, signal: AbortSignal): Promise<void> {
  const source = await openMicrophone(microphone, signal)
  const context = source.context as AudioContext
  const gain = new GainNode(context)
  const followVolume = () => {
    gain.gain.value = readSetting(VOLUME) / 100
  }
  followVolume()
  signal.addEventListener('abort', onSetting(VOLUME, followVolume))
  source.connect(gain).connect(context.destination)
  // Where the page does not know the chosen speakers, the system's default has to do.
  await setSink(context, await resolveBrowserOutputSinkId()).catch(() => {})
}

import { defaultNativeAudioBackend } from '@brondal/shared/audio/backends.ts'
import type { MonoSoundMode } from '@brondal/shared/audio/voice-options.ts'
import type { Streams, StreamsNeeds } from '../sound.ts'
import { createChosenDevice } from './chosen-device.ts'
import { watchForSilence } from './silence.ts'
import { createSoundSystems } from './sound-systems.ts'

/** Which devices are open, and whether their blocks come. */
export function createStreams({ news, hear, fill, loadBackend }: StreamsNeeds) {
  const systems = createSoundSystems({ loadBackend, devicesChanged: news.devices_changed })
  const tellStreams = () => news.streams_changed(microphone.status(), speakers.status())
  const microphone = createChosenDevice({
    name: 'recorder',
    isNeeded: false,
    open(id, pass, lost) {
      const hearDevice = watchForSilence(pass, news.microphone_silent)
      return systems.openStream('capture', (system) => system.openInput(id, hearDevice, lost))
    },
    pass: hear,
    changed: tellStreams,
  })
  const speakers = createChosenDevice({
    name: 'playback',
    isNeeded: true,
    open: (id, pass, lost) =>
      systems.openStream('playback', (system) => system.openOutput(id, pass, lost, monoSound)),
    pass: fill,
    changed: tellStreams,
  })
  let monoSound: MonoSoundMode = 'stereo'
  /** Everybody who needs the microphone. */
  const listeners = new Set<AbortSignal>()

  const usual = defaultNativeAudioBackend(process.platform)
  systems.choose('capture', usual)
  systems.choose('playback', usual)

  return {
    set_capture_backend: (backend) => systems.choose('capture', backend),
    set_playback_backend: (backend) => systems.choose('playback', backend),
    set_capture_device: microphone.choose,
    set_playback_device: speakers.choose,

    setMonoSound(mode) {
      if (mode === monoSound) return
      monoSound = mode
      speakers
        .openAnew()
        .catch((error) => console.warn('[native-voice] the speakers stay as they are:', error))
    },

    // Without speakers all goes on unheard, and those that do not begin are told as stalled.
    runSpeakers: () => void speakers.run().catch(() => {}),
    restSpeakers() {
      // Somebody else would take such a device meanwhile.
      if (!speakers.isExclusive()) speakers.rest()
    },
    async runMicrophone(until) {
      if (until.aborted) return
      listeners.add(until)
      until.addEventListener('abort', () => {
        listeners.delete(until)
        if (listeners.size === 0) microphone.rest()
      })
      await microphone.run()
    },
    openInput: (deviceId, hear) =>
      systems.openStream('capture', (system) => system.openInput(deviceId, hear, () => {})),

    async close() {
      microphone.close()
      speakers.close()
      await systems.close()
    },
  } satisfies Streams
}

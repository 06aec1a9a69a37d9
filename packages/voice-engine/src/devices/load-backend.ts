import type { NativeAudioBackend } from '@brondal/shared/audio/records.ts'
import type { OpenSoundSystem } from '../device.ts'

const MODULES: Record<NativeAudioBackend, string> = {
  auto: 'automatic',
  pulse: 'pulse',
  pipewire: 'pulse',
  miniaudio: 'pulse',
  alsa: 'alsa',
  wasapi: 'decibri',
  dsound: 'decibri',
  coreaudio: 'decibri',
}

/** Only the backend that people use is loaded, since each brings a library of its own. */
export async function loadBackend(backend: NativeAudioBackend): Promise<OpenSoundSystem> {
  const { openSoundSystem } = await import(/* @vite-ignore */ `./${MODULES[backend]}.ts`)
  return openSoundSystem
}

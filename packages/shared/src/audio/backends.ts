import type { NativeAudioBackend } from './records.ts'

export type { NativeAudioBackend }

/** The backends people can choose on a platform, in the order of the list. */
export function nativeAudioBackendsForPlatform(platform: string): NativeAudioBackend[] {
  switch (platform.toLowerCase()) {
    case 'linux':
      return ['auto', 'alsa', 'pulse']
    case 'darwin':
      return ['coreaudio']
    default:
      return ['wasapi']
  }
}

export function defaultNativeAudioBackend(platform: string): NativeAudioBackend {
  return nativeAudioBackendsForPlatform(platform)[0]!
}

/** A stored backend as this platform can use it: settings may come from another system or an older version. */
export function coerceNativeAudioBackendForPlatform(backend: unknown, platform: string): NativeAudioBackend {
  const offered = nativeAudioBackendsForPlatform(platform)
  return offered.find((one) => one === backend) ?? offered[0]!
}

/** The driver mode by which the native audio module knows a backend. */
export function nativeAudioBackendToDriverMode(backend: NativeAudioBackend): NativeAudioBackend {
  return backend === 'auto' ? 'miniaudio' : backend
}

/*
 * Writes to the console which device a stream was opened on and how it came to be chosen. The
 * resolution's `via` decides the path: a fallback, a match by name or a system default can first
 * get a line that explains it, then one closing line names the device. That closing line is a
 * warning for "fallback" and "substitute", else plain information.
 */
import { isSystemDefaultDeviceId } from '@brondal/shared/audio/devices.ts'
import type { AudioDevice } from '@brondal/voice-engine/device.ts'
import type { NativeDeviceResolution } from './resolve.ts'

type Open = Omit<NativeDeviceResolution, 'device' | 'via'> & {
  device: AudioDevice
  /** It took the place of one that did not open. */
  via: NativeDeviceResolution['via'] | 'substitute'
}

/** Which device is open now, and why that one. */
export function logDeviceOpen(
  direction: 'input' | 'output',
  requestedId: string,
  { device, via, candidates }: Open,
): void {
  const requested = requestedId.trim()
  const kind = direction === 'input' ? 'capture' : 'playback'
  const opened = `[native-voice] ${kind} -> ${device.id} (${device.name})`
  if (via === 'fallback') {
    const names = candidates.join(' / ') || '(no saved name)'
    console.warn(
      `[native-voice] configured ${direction} device not in list — falling back to default`,
      requested,
      names,
    )
  }
  if (via === 'name')
    console.info(`[native-voice] remapped ${direction} device ${requested} → ${device.id} (${device.name})`)
  // The closing line leaves out the requested id when the default was opened, so an id that merely
  // led there is recorded here.
  if (via === 'system-default' && !isSystemDefaultDeviceId(requested))
    console.info(`[native-voice] ${direction} device ${requested} means the system default → ${device.id}`)

  if (via === 'fallback' || via === 'substitute')
    console.warn(`${opened} — requested ${requested || '(default)'} is not available`)
  else if (via === 'system-default') console.info(`${opened} [system default]`)
  else console.info(requested === device.id ? opened : `${opened} [requested ${requested}]`)
}

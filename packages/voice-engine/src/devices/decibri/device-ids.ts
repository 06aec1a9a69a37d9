/*
 * Translates between the library's device ids and the stored ones, which also name the direction,
 * so that an input and an output never share an id.
 */
import type { MicrophoneInfo, SpeakerInfo } from 'decibri'
import type { AudioDevice } from '../../device.ts'

const DRIVERS: Record<string, string> = { wasapi: 'WASAPI', coreaudio: 'Core Audio', alsa: 'ALSA' }

/** The library's "wasapi:{…}" is stored as "wasapi-in:{…}" or "wasapi-out:{…}". */
export function toDevice(
  { id, name, isDefault }: MicrophoneInfo | SpeakerInfo,
  direction: 'in' | 'out',
): AudioDevice {
  const driver = id.split(':', 1)[0]!
  return { id: id.replace(':', `-${direction}:`), name, driver: DRIVERS[driver] ?? driver, isDefault }
}

/**
 * "coreaudio-out:7" becomes "coreaudio:7" again. An id without a direction stays as it is.
 */
export const libraryId = (id: string) => id.replace(/-(?:in|out):/, ':')

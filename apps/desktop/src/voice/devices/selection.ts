import {
  type AudioDeviceSelection,
  isSystemDefaultDeviceId,
  migrateLegacyAudioDeviceSelection,
} from '@brondal/shared/audio/devices.ts'

const SYSTEM_DEFAULT: AudioDeviceSelection = { id: 'default', name: '' }
const SYNTHETIC_ID = /^(?:ma-|(?:wasapi|dsound|pulse|alsa|pipewire|coreaudio)-){1,2}(?:in|out):(.+)$/i

/** A selection as it is kept. On Linux, whoever follows the system's default has chosen no device by its name. */
export function normalizeDeviceSelection(
  { id, name }: AudioDeviceSelection,
  platform: string = process.platform,
): AudioDeviceSelection {
  const selection = { id: id.trim() || 'default', name: name.trim() }
  if (platform === 'linux' && isSystemDefaultDeviceId(selection.id)) return SYSTEM_DEFAULT
  const { id: keptId, name: keptName } = migrateLegacyAudioDeviceSelection(selection, platform)
  return { id: keptId, name: keptName }
}

/** The device's name in ids such as "ma-pulse-out:NAME" or "wasapi-in:NAME". */
export function extractNameFromSyntheticDeviceId(id: string): string {
  const [, name = ''] = SYNTHETIC_ID.exec(id.trim()) ?? []
  return name.trim()
}

/**
 * What is kept of a choice once a device is open. A choice stays although another device had to take its place: it may be
 * plugged in again tomorrow. Only Linux offers the system's default as a choice of its own; elsewhere the device takes
 * its place.
 */
export function reconcileDevicePreferenceAfterOpen(
  preferred: AudioDeviceSelection,
  opened: AudioDeviceSelection,
  platform: string = process.platform,
): AudioDeviceSelection & { keptExplicit: boolean } {
  const isExplicit = !isSystemDefaultDeviceId(preferred.id) || preferred.name.trim() !== ''
  if (!isExplicit && platform === 'linux') return { ...SYSTEM_DEFAULT, keptExplicit: false }
  if (isExplicit && !isSameDevice(preferred, opened)) return { ...preferred, keptExplicit: true }
  return { id: opened.id, name: opened.name.trim() || preferred.name, keptExplicit: false }
}

function isSameDevice(preferred: AudioDeviceSelection, opened: AudioDeviceSelection): boolean {
  if (preferred.id.trim() === opened.id) return true
  const name = preferred.name.trim() || extractNameFromSyntheticDeviceId(preferred.id)
  return name !== '' && name.toLowerCase() === opened.name.trim().toLowerCase()
}

import { type AudioDeviceSelection, isSystemDefaultDeviceId } from '@brondal/shared/audio/devices.ts'
import {
  isLegacyPortAudioDeviceId,
  isLinuxAlsaPulseBridgeName,
  isLinuxGenericDefaultDeviceToken,
  isLinuxPulseEndpointName,
  linuxAudioDeviceBaseName,
} from '@brondal/shared/audio/linux-device-names.ts'
import type { AudioDevice } from '@brondal/voice-engine/device.ts'
import { extractNameFromSyntheticDeviceId } from './selection.ts'

export type NativeDeviceResolution = {
  /** None when there are no devices at all. */
  device?: AudioDevice
  /** By which way it was found. */
  via: 'id' | 'name' | 'system-default' | 'fallback' | 'none'
  /** The names that were looked for. */
  candidates: string[]
}

/** Below that, names must be the same: too many contain "USB" or "Headset". */
const SHORTEST_NAME_PART = 12

/**
 * The device that people have chosen, or what comes closest. Its id counts first: two headsets may have one name. A
 * device that was plugged in elsewhere has another id, and is found by its name. None of the `others` is that: they were
 * there together with it.
 */
export function resolveNativeDeviceSelection(
  devices: AudioDevice[],
  { id, name }: AudioDeviceSelection,
  platform: string = process.platform,
  others: ReadonlySet<string> = new Set(),
): NativeDeviceResolution {
  const wantedId = id.trim()
  const isLinux = platform === 'linux'
  const chosen = devices.find((device) => device.id === wantedId)
  if (chosen) return { device: chosen, via: 'id', candidates: [] }

  const systemDefault = pickSystemDefaultDevice(devices)
  if (!systemDefault) return { via: 'none', candidates: [] }
  if (isLinux && meansLinuxDefault(wantedId))
    return { device: systemDefault, via: 'system-default', candidates: [] }

  const names = [name.trim(), extractNameFromSyntheticDeviceId(wantedId), linuxAudioDeviceBaseName(wantedId)]
  const candidates = [...new Set(names)].filter((candidate) => candidate !== '')
  for (const candidate of candidates) {
    if (isLinux && isLinuxGenericDefaultDeviceToken(candidate)) continue
    const device = devices.find((one) => !others.has(one.id) && isCalled(one, candidate, isLinux))
    if (device) return { device, via: 'name', candidates }
  }
  const via = isSystemDefaultDeviceId(wantedId) ? 'system-default' : 'fallback'
  return { device: systemDefault, via, candidates }
}

export function pickSystemDefaultDevice(devices: AudioDevice[]): AudioDevice | undefined {
  return (
    devices.find(({ isDefault }) => isDefault) ??
    devices.find(({ id, name }) => isLinuxAlsaPulseBridgeName(id) || isLinuxAlsaPulseBridgeName(name)) ??
    devices[0]
  )
}

const meansLinuxDefault = (id: string) =>
  isSystemDefaultDeviceId(id) || isLinuxGenericDefaultDeviceToken(id) || isLegacyPortAudioDeviceId(id)

function isCalled({ id, name, driver }: AudioDevice, wanted: string, isLinux: boolean): boolean {
  return (
    isSameName(wanted, name) ||
    isSameName(wanted, `${name} (${driver})`) ||
    linuxAudioDeviceBaseName(id).toLowerCase() === wanted.toLowerCase() ||
    ((!isLinux || isLinuxPulseEndpointName(wanted)) && id.includes(wanted))
  )
}

function isSameName(one: string, other: string): boolean {
  const [a, b] = [one, other].map((name) => name.toLowerCase().replace(/\s+/g, ' ').trim()) as [
    string,
    string,
  ]
  if (a === b) return a !== ''
  return Math.min(a.length, b.length) >= SHORTEST_NAME_PART && (a.includes(b) || b.includes(a))
}

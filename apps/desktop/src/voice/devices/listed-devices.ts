import type { AudioDeviceEntry } from '@brondal/shared/audio/records.ts'
import type { AudioDevice } from '@brondal/voice-engine/device.ts'
import { compareNames } from '../../i18n/compare-names.ts'

/** The devices that people choose from, as lists show them. */
export function listedDevices(
  devices: AudioDevice[],
  platform: string = process.platform,
): AudioDeviceEntry[] {
  const shown = platform === 'linux' ? linuxDevices(devices) : devices
  return shown.map(({ id, name, driver, isDefault }) => ({
    id,
    deviceId: id,
    label: `${name} (${driver})`,
    name,
    driver,
    isDefault,
  }))
}

/** The system's default comes first. ALSA's detours are no devices. */
function linuxDevices(devices: AudioDevice[]): AudioDevice[] {
  return devices
    .filter(({ driver, isExclusive }) => driver !== 'ALSA' || isExclusive)
    .sort((a, b) => Number(b.isDefault) - Number(a.isDefault) || compareNames(a.name, b.name))
}

import { type AudioDeviceSelection, isSystemDefaultDeviceId } from '@brondal/shared/audio/devices.ts'
import { linuxAudioDeviceBaseName } from '@brondal/shared/audio/linux-device-names.ts'
import { hostPlatform } from '../bridge/host-platform.ts'
import { extractNameFromSyntheticDeviceId, isSameDeviceName } from './device-names.ts'
import { offersSystemDefaultDeviceEntry, type VoiceDevice } from './devices.ts'

/** What a list of devices shows as chosen. Only Linux has an entry for whatever the system's default is. */
export function devicePickerValue(
  devices: VoiceDevice[],
  storedId: string,
  storedName = '',
  platform = hostPlatform,
): string {
  const followsSystem = offersSystemDefaultDeviceEntry(platform) && isSystemDefaultDeviceId(storedId)
  return followsSystem ? 'default' : resolveListedDeviceId(devices, storedId, storedName)
}

/** The device that a list shows as chosen. */
export function shownDevice(
  devices: VoiceDevice[],
  { id, name }: AudioDeviceSelection,
): AudioDeviceSelection {
  const shownId = devicePickerValue(devices, id, name)
  return { id: shownId, name: devices.find((device) => device.id === shownId)?.name ?? '' }
}

/** The device that people have chosen. Plugged in elsewhere, it has another id and the same name. */
function resolveListedDeviceId(devices: VoiceDevice[], storedId: string, storedName = ''): string {
  const wantedId = storedId.trim() || 'default'
  if (devices.some(({ id }) => id === wantedId)) return wantedId
  const names = [
    storedName.trim(),
    extractNameFromSyntheticDeviceId(wantedId),
    linuxAudioDeviceBaseName(wantedId),
  ]
  const called = names
    .filter((name) => name !== '')
    .map((name) => devices.find((device) => isCalled(device, name)))
    .find((device) => device !== undefined)
  return (called ?? devices.find(({ isDefault }) => isDefault) ?? devices[0])?.id ?? wantedId
}

/** Empty when no device is the system's default. */
export const systemDefaultDeviceName = (devices: VoiceDevice[]): string =>
  devices.find(({ isDefault }) => isDefault)?.name ?? ''

function isCalled({ id, name }: VoiceDevice, wanted: string): boolean {
  const ownName = linuxAudioDeviceBaseName(id).toLowerCase()
  return (
    isSameDeviceName(wanted, name) ||
    id.includes(wanted) ||
    ownName === linuxAudioDeviceBaseName(wanted).toLowerCase()
  )
}

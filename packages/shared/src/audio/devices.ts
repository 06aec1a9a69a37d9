import { isLegacyPortAudioDeviceId } from './linux-device-names.ts'

export function isSystemDefaultDeviceId(id: string | null | undefined): boolean {
  return ['', 'default', 'communications'].includes((id ?? '').trim())
}

export type AudioDeviceSelection = { id: string; name: string }

/** Device ids of the former audio library open nothing any more: such a choice becomes the system's default. */
export function migrateLegacyAudioDeviceSelection<Selection extends AudioDeviceSelection>(
  selection: Selection,
  platform: string,
): Selection | (AudioDeviceSelection & { migrated: true }) {
  if (platform.toLowerCase() !== 'linux' || !isLegacyPortAudioDeviceId(selection.id)) return selection
  return { id: 'default', name: '', migrated: true }
}

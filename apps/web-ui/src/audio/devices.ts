import type { AudioDeviceEntry } from '@brondal/shared/audio/records.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { hostPlatform } from '../bridge/host-platform.ts'
import { t } from '../i18n/language.ts'

/** A microphone or an output that people can choose. */
export type VoiceDevice = Pick<AudioDeviceEntry, 'id' | 'name' | 'driver' | 'isDefault'>
export type VoiceDeviceList = { inputs: VoiceDevice[]; outputs: VoiceDevice[] }

/** The devices of whoever plays the voices: the voice engine or, where there is none, the page. */
export async function listVoiceDevices(): Promise<VoiceDeviceList> {
  return (await listNativeVoiceDevices()) ?? listBrowserVoiceDevices()
}

/** Null where the voice engine doesn't run. */
export async function listNativeVoiceDevices(): Promise<VoiceDeviceList | null> {
  const list = await brondalInvoke('voice.listDevices').catch(() => null)
  const inputs = nativeDevices(list?.inputs ?? [], 'voice.unnamedInput')
  const outputs = nativeDevices(list?.outputs ?? [], 'voice.unnamedOutput')
  return inputs.length + outputs.length > 0 ? { inputs, outputs } : null
}

async function listBrowserVoiceDevices(): Promise<VoiceDeviceList> {
  const devices = await navigator.mediaDevices.enumerateDevices()
  const ofKind = (kind: MediaDeviceKind) => devices.filter((device) => device.kind === kind)
  return {
    inputs: browserDevices(ofKind('audioinput'), 'voice.unnamedInput'),
    outputs: browserDevices(ofKind('audiooutput'), 'voice.unnamedOutput'),
  }
}

export async function browserOutputDevices(): Promise<MediaDeviceInfo[]> {
  const devices = await navigator.mediaDevices.enumerateDevices()
  return devices.filter(({ kind }) => kind === 'audiooutput')
}

export const offersSystemDefaultDeviceEntry = (platform = hostPlatform): boolean => platform === 'linux'

/** Pages can open none of these themselves. */
export const usesNativeVoiceDeviceList = ({ inputs, outputs }: VoiceDeviceList): boolean =>
  [...inputs, ...outputs].some(({ id }) => isNativeDeviceId(id))
export const isNativeDeviceId = (id: string): boolean => id.trim().startsWith('ma-')

type Unnamed = 'voice.unnamedInput' | 'voice.unnamedOutput'

const nativeDevices = (entries: AudioDeviceEntry[], unnamed: Unnamed): VoiceDevice[] =>
  entries
    .map(({ id, name, driver, isDefault }, index) => ({
      id: id.trim(),
      name: name.trim() || t(unnamed, { number: index + 1 }),
      driver,
      isDefault,
    }))
    .filter(({ id }) => id !== '')

const browserDevices = (entries: MediaDeviceInfo[], unnamed: Unnamed): VoiceDevice[] =>
  entries
    .map(({ deviceId, label }, index) => ({
      id: deviceId || 'default',
      name: label || t(unnamed, { number: index + 1 }),
      driver: 'WebAudio',
      isDefault: deviceId === 'default' || index === 0,
    }))
    // Where our lists have an entry for what the system chooses, the browser's would be there twice.
    .filter((_, index) => !offersSystemDefaultDeviceEntry() || entries[index]!.deviceId !== 'default')

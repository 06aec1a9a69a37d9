import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import type { AudioDeviceSelection } from '@brondal/shared/audio/devices.ts'
import { isLinuxPulseLikeDriver } from '@brondal/shared/audio/linux-device-names.ts'
import type { AudioDevice } from '@brondal/voice-engine/device.ts'
import { resolveNativeDeviceSelection } from './resolve.ts'

const run = promisify(execFile)
const PULSE_ENDPOINT = /^(?:ma-pulse-(?:in|out)|pulse-(?:source|sink)):(.+)$/i
const PACTL_TIME_LIMIT_MS = 2500

/**
 * Without the sound server, such as through ALSA, a Bluetooth headset can only be had as the default of the whole desktop.
 * So it becomes that when people choose it.
 */
export async function applyPulseDefaultForDeviceSelection(
  kind: 'source' | 'sink',
  selection: AudioDeviceSelection,
  devices: AudioDevice[],
): Promise<void> {
  const [, endpoint] = PULSE_ENDPOINT.exec(selection.id) ?? []
  if (!endpoint || devices.some(({ driver }) => isLinuxPulseLikeDriver(driver))) return
  if (resolveNativeDeviceSelection(devices, selection).via !== 'fallback') return
  const args = [`set-default-${kind}`, endpoint]
  await run('pactl', args, { timeout: PACTL_TIME_LIMIT_MS }).catch((error) =>
    console.warn(`[voice] ${endpoint} does not become the default ${kind}:`, error),
  )
}

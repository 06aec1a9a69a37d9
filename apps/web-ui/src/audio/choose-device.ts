/*
 * Stores the chosen device for one direction and then asks the voice engine to use it. The
 * settings are written before the request, so they keep the choice even if it fails; the caller
 * gets that failure as a rejected promise.
 */
import { type AudioDeviceSelection, isSystemDefaultDeviceId } from '@brondal/shared/audio/devices.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { removeSetting, writeSetting } from '../settings/settings.ts'
import { offersSystemDefaultDeviceEntry } from './devices.ts'
import { refreshBrowserOutputSink } from './output-sink.ts'

export type Direction = 'input' | 'output'

const REQUESTS = { input: 'voice.setInputDevice', output: 'voice.setOutputDevice' } as const

/** People speak into this device, or hear with it, from now on. */
export async function chooseDevice(direction: Direction, { id, name }: AudioDeviceSelection): Promise<void> {
  const nameSetting = `brondal.settings.audio.${direction}DeviceName` as const
  writeSetting(`brondal.settings.audio.${direction}DeviceId`, id)
  // A device without a name leaves the stored name as it is, unless it is an offered system
  // default. There a name from an earlier device would be misleading.
  if (name) writeSetting(nameSetting, name)
  else if (offersSystemDefaultDeviceEntry() && isSystemDefaultDeviceId(id)) removeSetting(nameSetting)
  // What pages play themselves follows when it can.
  if (direction === 'output') void refreshBrowserOutputSink(id, name)
  await brondalInvoke(REQUESTS[direction], { id, name })
}

/*
 * Opens microphones and speakers through Decibri, and passes on the device lists that a worker
 * thread sends again and again. Each list gets ids that name a direction, and is told only if its
 * text differs from the last. Open streams are kept in a set, so that closing the system ends them
 * too.
 */
import { Worker } from 'node:worker_threads'
import type { OpenSoundSystem, Stream } from '../device.ts'
import { toDevice } from './decibri/device-ids.ts'
import type { DeviceLists } from './decibri/list-devices.ts'
import { openMicrophone } from './decibri/microphone.ts'
import { openSpeakers } from './decibri/speakers.ts'

/** The sound of Windows and macOS. */
export const openSoundSystem: OpenSoundSystem = (devicesChanged) => {
  const streams = new Set<Stream>()
  let lastTold = ''

  const lists = new Worker(new URL('decibri/list-devices.ts', import.meta.url), { name: 'sound devices' })
  lists.on('message', ({ inputs, outputs }: DeviceLists) => {
    const devices = {
      inputs: inputs.map((device) => toDevice(device, 'in')),
      outputs: outputs.map((device) => toDevice(device, 'out')),
    }
    const text = JSON.stringify(devices)
    if (text === lastTold) return
    lastTold = text
    devicesChanged(devices)
  })
  // Without a listener this error would end the whole program. The worker is gone after it, so no
  // more lists come, but open streams go on.
  lists.on('error', (error) => console.error('[native-voice] the sound devices cannot be listed:', error))

  async function keep(opening: Promise<Stream>): Promise<Stream> {
    const stream = await opening
    streams.add(stream)
    return {
      ...stream,
      close() {
        streams.delete(stream)
        stream.close()
      },
    }
  }

  return {
    openInput: (id, hear, lost) => keep(openMicrophone(id, hear, lost)),
    openOutput: (id, fill, lost) => keep(openSpeakers(id, fill, lost)),
    async close() {
      for (const stream of streams) stream.close()
      // The worker takes whatever message comes first as its end: it stops its timer and can then
      // finish by itself.
      lists.postMessage('end')
    },
  }
}

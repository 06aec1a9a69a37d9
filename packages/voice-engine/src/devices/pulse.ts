/*
 * Joins the lasting connection, the device lists and the streams into one sound system. Lists from
 * the server and the empty one for its absence both pass through `tell`. Opening a stream needs a
 * ready connection, and its promise rejects without one.
 */
import type { AudioDevices, OpenSoundSystem } from '../device.ts'
import { followDevices, INPUT_PREFIX, OUTPUT_PREFIX } from './pulse/device-lists.ts'
import { stayConnected } from './pulse/stay-connected.ts'
import { openInputStream, openOutputStream } from './pulse/stream.ts'
import { createSurround } from './pulse/surround.ts'

/** What is told while there is no server. One without devices tells another list. */
export const NO_SERVER: AudioDevices = { inputs: [], outputs: [] }

/** PulseAudio, or PipeWire in its place. The server may come and go. */
export const openSoundSystem: OpenSoundSystem = (devicesChanged) => {
  let lastTold = ''
  // The lists are asked for again and again, and each answer is a new object, so comparing the
  // text keeps repeats from the listener.
  function tell(devices: AudioDevices): void {
    const text = JSON.stringify(devices)
    if (text === lastTold) return
    lastTold = text
    devicesChanged(devices)
  }

  const { connected, close } = stayConnected(
    (context) => followDevices(context, tell),
    () => tell(NO_SERVER),
  )

  return {
    openInput: async (id, hear, lost) =>
      connected().open((context) => openInputStream(context, id.replace(INPUT_PREFIX, ''), hear, lost)),
    async openOutput(id, fill, lost, monoSound = 'stereo') {
      // Taken once, so that the speaker positions and the stream belong to the same connection.
      const server = connected()
      const sink = id.replace(OUTPUT_PREFIX, '')
      const surround = createSurround(server.lists()?.speakersOf(sink) ?? [], monoSound)
      return server.open((context) => openOutputStream(context, sink, surround, fill, lost))
    },
    close,
  }
}

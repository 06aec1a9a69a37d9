import type { AudioDevices, OpenSoundSystem } from '../device.ts'
import { INPUT_PREFIX, OUTPUT_PREFIX } from './pulse/device-lists.ts'
import { type Address, pa } from './pulse/library.ts'
import { connectToServer, NO_SERVER, type PulseServer } from './pulse/server.ts'
import { openInputStream, openOutputStream } from './pulse/stream.ts'
import { createSurround } from './pulse/surround.ts'
import { endRest, REST_MS, takeTurns } from './turns.ts'

const LOOK_AGAIN_AFTER_MS = 2000
const NO_DEVICES: AudioDevices = { inputs: [], outputs: [] }
/** A longer turn means that the whole thread was asleep, and whoever we wait for had no chance. */
const LONGEST_TURN_MS = 2 * REST_MS

/** PulseAudio, or PipeWire in its place. The server may come and go. */
export const openSoundSystem: OpenSoundSystem = (devicesChanged) => {
  const mainloop: Address = pa.mainloop_new()
  let server: PulseServer | null = null
  let lookAtMs = 0
  let nowMs = 0
  let lastTurnAt = performance.now()
  let lastTold = ''
  let closing: PromiseWithResolvers<void> | null = null

  function tell(devices: AudioDevices): void {
    const text = JSON.stringify(devices)
    if (text === lastTold) return
    lastTold = text
    devicesChanged(devices)
  }

  function runMainloop(waitMs: number): void {
    pa.mainloop_prepare(mainloop, waitMs * 1000)
    pa.mainloop_poll(mainloop)
    pa.mainloop_dispatch(mainloop)
    nowMs += Math.min(performance.now() - lastTurnAt, LONGEST_TURN_MS)
    lastTurnAt = performance.now()
  }

  const endTurns = takeTurns((waitMs) => {
    if (closing) {
      end()
      return false
    }
    runMainloop(server?.isBusy() ? waitMs : 0)
    if (!server && nowMs >= lookAtMs) {
      lookAtMs = nowMs + LOOK_AGAIN_AFTER_MS
      server = connectToServer(mainloop, nowMs, tell)
    }
    const goneBecause = server?.turn(nowMs)
    if (goneBecause) {
      server?.close(goneBecause)
      server = null
      tell(NO_DEVICES)
    }
    return server?.isBusy() ?? false
  })

  /** Between two turns, so that nothing of the library is in use. */
  function end(): void {
    endTurns()
    server?.close()
    pa.mainloop_free(mainloop)
    closing?.resolve()
  }

  function connected(): PulseServer {
    if (!server || closing) throw new Error(NO_SERVER)
    return server
  }

  return {
    openInput: async (id, hear, lost) =>
      connected().open((context) => openInputStream(context, id.replace(INPUT_PREFIX, ''), hear, lost)),
    async openOutput(id, fill, lost, monoSound = 'stereo') {
      const server = connected()
      const sink = id.replace(OUTPUT_PREFIX, '')
      const surround = createSurround(server.speakersOf(sink), monoSound)
      return server.open((context) => openOutputStream(context, sink, surround, fill, lost))
    },
    close() {
      closing ??= Promise.withResolvers()
      endRest()
      return closing.promise
    },
  }
}

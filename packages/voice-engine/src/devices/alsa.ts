/*
 * Opens streams on ALSA's devices and drives them all from one repeated turn, which waits for
 * sound and passes on the blocks that are due. A stream joins the shared set once it is open and
 * leaves it when its user closes it. Recording through anything but a card also needs the consent
 * of the microphone guard. Apart from that, a timer reads the device lists again and tells them
 * when they differ.
 */
import type { Block, OpenSoundSystem, Stream } from '../device.ts'
import { INPUT_PREFIX, OUTPUT_PREFIX, readAlsaDevices } from './alsa/device-list.ts'
import { guardMicrophones } from './alsa/sound-server.ts'
import { type AlsaStream, Direction, openAlsaStream } from './alsa/stream.ts'
import { takeTurns } from './turns.ts'

const LOOK_AGAIN_AFTER_MS = 2000

/** The sound cards themselves, for those who want no sound server between. */
export const openSoundSystem: OpenSoundSystem = (devicesChanged) => {
  const streams = new Set<AlsaStream>()
  let guard: ReturnType<typeof guardMicrophones> | undefined
  let lastTold = ''

  async function look(): Promise<void> {
    const devices = await readAlsaDevices()
    // Each reading makes new objects, so only their text can show whether something changed.
    const text = JSON.stringify(devices)
    if (text === lastTold) return
    lastTold = text
    devicesChanged(devices)
  }
  look()
  const looking = setInterval(look, LOOK_AGAIN_AFTER_MS)

  const endTurns = takeTurns((waitMs) => {
    // With a wait of 5 ms, streams are asked to wait 5 ms until one of them runs, and those after
    // it 0. The turn is called before the `||`, so a running stream does not keep the later ones
    // from theirs.
    let isRunning = false
    // All devices are due at about the same time: waiting for one is enough.
    for (const stream of streams) isRunning = stream.turn(isRunning ? 0 : waitMs) || isRunning
    return isRunning
  })

  async function open(opening: Promise<AlsaStream>): Promise<AlsaStream> {
    const stream = await opening
    streams.add(stream)
    // The set holds the inner stream, so its user's `close` has to take it out as well.
    return {
      ...stream,
      close() {
        streams.delete(stream)
        stream.close()
      },
    }
  }

  async function openInput(
    id: string,
    hear: (block: Block) => void,
    lost: (reason: string) => void,
  ): Promise<Stream> {
    const stream = await open(openAlsaStream(id.replace(INPUT_PREFIX, ''), Direction.CAPTURE, hear, lost))
    if (stream.isExclusive) return stream
    // The first such microphone makes the guard, and later ones share it.
    guard ??= guardMicrophones()
    const { recording, allow } = guard
    function end(reason: string): void {
      close()
      lost(reason)
    }
    function close(): void {
      recording.delete(end)
      stream.close()
    }
    // It joins before the wait, so that it also ends if the last microphone goes meanwhile.
    recording.add(end)
    try {
      await allow()
    } catch (error) {
      // `end` may have closed it already. A second time finds no entry and no PCM, and does
      // nothing.
      close()
      throw error
    }
    return { ...stream, close }
  }

  return {
    openInput,
    openOutput: (id, fill, lost) =>
      open(openAlsaStream(id.replace(OUTPUT_PREFIX, ''), Direction.PLAYBACK, fill, lost)),
    async close() {
      clearInterval(looking)
      endTurns()
      // These are the inner streams, whose `close` leaves the set alone while it is walked
      // through.
      for (const stream of streams) stream.close()
      await guard?.close()
    },
  }
}

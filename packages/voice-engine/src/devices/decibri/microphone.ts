/*
 * Records from one microphone and hands on its single channel as blocks with the same sample in
 * all channels. Each start opens a new library object and remembers the current `run`. A stop puts
 * another object there, by which the callbacks of an earlier run know that they are too late.
 */
import { Microphone } from 'decibri'
import { BLOCK_FRAMES, type Block, CHANNELS, SAMPLE_RATE, type Stream } from '../../device.ts'
import { libraryId } from './device-ids.ts'

const SAMPLE_BYTES = Float32Array.BYTES_PER_ELEMENT

export async function openMicrophone(
  id: string,
  hear: (block: Block) => void,
  lost: (reason: string) => void,
): Promise<Stream> {
  // One that was stopped cannot be started again.
  const open = () =>
    Microphone.open({
      device: { id: libraryId(id) },
      sampleRate: SAMPLE_RATE,
      framesPerBuffer: BLOCK_FRAMES,
      dtype: 'float32',
    })
  // This one array serves every block, so `hear` must use or copy it before the next.
  const block: Block = new Float32Array(BLOCK_FRAMES * CHANNELS)
  let running: Microphone | null = null
  let run = {}

  function stop(): void {
    run = {}
    running?.stop()
    running = null
  }

  async function start(): Promise<void> {
    stop()
    const ownRun = run
    const microphone = await open()
    if (run !== ownRun) return
    running = microphone
    const firstBlock = Promise.withResolvers<void>()
    let hasBegun = false

    microphone.on('data', (samples) => {
      // After a stop comes a shorter piece.
      if (run !== ownRun || samples.length < BLOCK_FRAMES * SAMPLE_BYTES) return
      hasBegun = true
      firstBlock.resolve()
      for (let at = 0; at < BLOCK_FRAMES; at += 1) {
        // With two channels, sample 1 is read from byte 4 and fills places 2 and 3.
        block.fill(samples.readFloatLE(at * SAMPLE_BYTES), at * CHANNELS, (at + 1) * CHANNELS)
      }
      hear(block)
    })
    microphone.on('error', (error) => {
      if (run !== ownRun) return firstBlock.resolve()
      // Before the first block, whoever waits for `start` gets the error. After it this rejection
      // has no effect, and `lost` tells it instead.
      firstBlock.reject(error)
      stop()
      if (hasBegun) lost(error.message)
    })
    // An end before any block would otherwise leave `start` waiting.
    microphone.on('end', firstBlock.resolve)
    await firstBlock.promise
  }

  // A device that cannot be opened fails here already, and not only at its first start.
  await open()
  return { start, stop, close: stop }
}

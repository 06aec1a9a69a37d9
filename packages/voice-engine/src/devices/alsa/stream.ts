import { setTimeout as delay } from 'node:timers/promises'
import { BLOCK_FRAMES, type Block, CHANNELS, DEVICE_BUSY, SAMPLE_RATE, type Stream } from '../../device.ts'
import { endRest } from '../turns.ts'
import { isCard } from './device-list.ts'
import { type Address, snd } from './library.ts'

const NONBLOCK = 1
const FLOAT_LE = 14
const INTERLEAVED = 3
const BUFFER_US = 40_000
const TRY_AGAIN = -11
const BUSY = -16
const LINUX_DEVICE_RETRY_MS = 280
const HANGS_AFTER_MS = 1000

export const Direction = { PLAYBACK: 0, CAPTURE: 1 } as const
type Direction = (typeof Direction)[keyof typeof Direction]

export type AlsaStream = Stream & {
  /** Waits for the device at most that long, and passes on the blocks that are due. False when it is at rest. */
  turn(waitMs: number): boolean
}

/** While it is stopped, others may have the device. */
export async function openAlsaStream(
  address: string,
  direction: Direction,
  pass: (block: Block) => void,
  lost: (reason: string) => void,
): Promise<AlsaStream> {
  const isExclusive = isCard(address)
  // Through the converter, since cards have rates and forms of their own.
  const device = isExclusive ? `plug${address}` : address
  const block: Block = new Float32Array(BLOCK_FRAMES * CHANNELS)
  let pcm: Address | null = await openPcm(device, direction)
  let run: object | null = null
  let lastBlockAt = 0

  /** Answers the library's error, if there is one. Whoever gets a block may stop the stream. */
  function transfer(): number {
    while (pcm) {
      const available = snd.pcm_avail_update(pcm)
      if (available < BLOCK_FRAMES) return available
      lastBlockAt = performance.now()
      if (direction === Direction.CAPTURE) {
        const frames = snd.pcm_readi(pcm, block, BLOCK_FRAMES)
        if (frames < 0) return frames
        pass(block)
      } else {
        pass(block.fill(0))
        const frames = pcm ? snd.pcm_writei(pcm, block, BLOCK_FRAMES) : 0
        if (frames < 0) return frames
      }
    }
    return 0
  }

  function begin(): void {
    lastBlockAt = performance.now()
    if (direction === Direction.CAPTURE) snd.pcm_start(pcm)
  }

  function stop(): void {
    // A sound server that hangs behind the device would not let us go for half a minute.
    const isHanging = run && performance.now() - lastBlockAt > HANGS_AFTER_MS && !isExclusive
    if (pcm && !isHanging) snd.pcm_close(pcm)
    pcm = null
    run = null
  }

  return {
    isExclusive,
    turn(waitMs) {
      if (!run || !pcm) return false
      snd.pcm_wait(pcm, waitMs)
      const error = transfer()
      if (!pcm || error >= 0 || error === TRY_AGAIN) return true
      // A gap is mended, a device that was unplugged is not.
      if (snd.pcm_recover(pcm, error, 1) === 0) begin()
      else {
        stop()
        lost(snd.strerror(error))
      }
      return true
    },
    async start() {
      if (run) return
      const own = {}
      run = own
      try {
        const opened = pcm ?? (await openPcm(device, direction))
        if (run !== own) return void snd.pcm_close(opened)
        pcm = opened
        begin()
        endRest()
      } catch (error) {
        if (run === own) run = null
        throw error
      }
    },
    stop,
    close: stop,
  }
}

async function openPcm(device: string, direction: Direction): Promise<Address> {
  const opened: [Address | null] = [null]
  const open = () => snd.pcm_open(opened, device, direction, NONBLOCK)
  let error: number = await open()
  if (error === BUSY) {
    const what = direction === Direction.CAPTURE ? 'capture' : 'playback'
    console.warn(`[native-voice] ${what} open busy/unavailable — settling and retrying`, device)
    await delay(LINUX_DEVICE_RETRY_MS)
    error = await open()
  }
  if (error === BUSY) throw new Error(DEVICE_BUSY)
  if (error < 0) throw new Error(snd.strerror(error))
  error = await snd.pcm_set_params(opened[0], FLOAT_LE, INTERLEAVED, CHANNELS, SAMPLE_RATE, 1, BUFFER_US)
  if (error >= 0) return opened[0]!
  snd.pcm_close(opened[0])
  throw new Error(snd.strerror(error))
}

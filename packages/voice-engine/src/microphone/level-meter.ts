import { audioLevelPercent, rms } from '@brondal/shared/audio/level-scale.ts'
import type { Block } from '../device.ts'
import type { MicrophoneOrders } from '../messages.ts'
import type { SoundCore } from '../sound.ts'

const BLOCKS_PER_LEVEL = 10
/** A microphone that runs gives its next block sooner. */
const RESTS_AFTER_MS = 100

type LevelMeter = Pick<MicrophoneOrders, 'start_level_meter' | 'stop_level_meter'> & {
  /** A block of the microphone that people speak into. */
  hear(block: Readonly<Block>): void
}

/** Shows people how loud they are, by the loudest block of each 100 ms. */
export function createLevelMeter(core: SoundCore, volume: () => number): LevelMeter {
  let test: { hearsOther: boolean; end: AbortController } | null = null
  let lastBlockAt = -Infinity
  let blocks = 0
  let loudest = 0

  function measure(block: Readonly<Block>): void {
    loudest = Math.max(loudest, rms(block))
    blocks = (blocks + 1) % BLOCKS_PER_LEVEL
    if (blocks > 0) return
    core.news.level(audioLevelPercent(loudest * volume()))
    loudest = 0
  }

  async function hearOther(deviceId: string, until: AbortSignal): Promise<void> {
    const stream = await core.openInput(deviceId, (block) => {
      if (!until.aborted) measure(block)
    })
    if (until.aborted) return stream.close()
    until.addEventListener('abort', () => stream.close())
    await stream.start()
  }

  function stop(): void {
    test?.end.abort()
    test = null
    blocks = loudest = 0
  }

  return {
    hear(block) {
      lastBlockAt = core.now()
      if (test && !test.hearsOther) measure(block)
    },

    async start_level_meter(deviceId) {
      stop()
      const next = { hearsOther: core.now() - lastBlockAt > RESTS_AFTER_MS, end: new AbortController() }
      test = next
      const { signal } = next.end
      try {
        // The one that runs goes on, even when nobody else needs it any more.
        await (next.hearsOther ? hearOther(deviceId, signal) : core.runMicrophone(signal))
      } catch (error) {
        // Stopped meanwhile, it is nobody's trouble.
        if (signal.aborted) return
        stop()
        throw error
      }
    },

    stop_level_meter: stop,
  }
}

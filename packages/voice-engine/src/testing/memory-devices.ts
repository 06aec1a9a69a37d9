import {
  type AudioDevice,
  type AudioDevices,
  BLOCK_FRAMES,
  type Block,
  CHANNELS,
  type OpenSoundSystem,
  SAMPLE_RATE,
  type Stream,
} from '../device.ts'
import { memoryClock } from './memory-clock.ts'

/** A device that a test may change at any time. */
type MemoryDevice = AudioDevice & {
  /** Puts what the microphone hears into the block, or takes from it what the speakers play. */
  sound: (block: Block) => void
  /** Opening and starting the device wait for it, and fail as it does. */
  ready: Promise<void>
  /** How much faster than the others its clock runs, in millionths. */
  clockPpm: number
  /** It runs, and yet no blocks come. */
  isStalled: boolean
}

type OpenStream = Stream & { device: MemoryDevice; lose(): void }

/**
 * Sound devices without sound, on a clock of their own. Several people may have theirs in one of these: then the same
 * time passes for all.
 *
 *     const { mouth, ears, openSoundSystem, clock } = memoryDevices()
 *     mouth.sound = tone(440)
 *     clock.run(600_000)
 */
export function memoryDevices() {
  const clock = memoryClock()
  const inputs: MemoryDevice[] = []
  const outputs: MemoryDevice[] = []
  const listeners = new Set<(devices: AudioDevices) => void>()
  const streams = new Set<OpenStream>()

  /** The first of a kind is the default. */
  function plug(devices: MemoryDevice[], id: string, more?: Partial<AudioDevice>): MemoryDevice {
    const device: MemoryDevice = {
      id,
      name: id,
      driver: 'Memory',
      isDefault: devices.length === 0,
      sound: () => {},
      ready: Promise.resolve(),
      clockPpm: 0,
      isStalled: false,
      ...more,
    }
    devices.push(device)
    for (const listener of listeners) listener(lists())
    return device
  }

  function unplug(device: MemoryDevice): void {
    for (const devices of [inputs, outputs]) {
      const index = devices.indexOf(device)
      if (index !== -1) devices.splice(index, 1)
    }
    for (const stream of streams) if (stream.device === device) stream.lose()
    for (const listener of listeners) listener(lists())
  }

  function lists(): AudioDevices {
    const rows = (devices: MemoryDevice[]) =>
      devices.map(({ sound, ready, clockPpm, isStalled, ...device }) => device)
    return { inputs: rows(inputs), outputs: rows(outputs) }
  }

  async function open(
    devices: MemoryDevice[],
    id: string,
    pass: (device: MemoryDevice, block: Block) => void,
    lost: (reason: string) => void,
  ): Promise<OpenStream> {
    const device = devices.find((one) => one.id === id)
    await device?.ready
    if (!device || !devices.includes(device)) throw new Error('No such device')

    const block: Block = new Float32Array(BLOCK_FRAMES * CHANNELS)
    let run: object | undefined
    function nextBlock(ofRun: object): void {
      const blockMs = (1000 * BLOCK_FRAMES) / SAMPLE_RATE / (1 + device!.clockPpm / 1e6)
      clock.later(blockMs, () => {
        if (run !== ofRun) return
        nextBlock(ofRun)
        if (!device!.isStalled) pass(device!, block.fill(0))
      })
    }

    const stream: OpenStream = {
      device,
      isExclusive: device.isExclusive,
      async start() {
        if (run) return device.ready
        const newRun = {}
        run = newRun
        try {
          await device.ready
          nextBlock(newRun)
        } catch (error) {
          run = undefined
          throw error
        }
      },
      stop() {
        run = undefined
      },
      close() {
        run = undefined
        streams.delete(stream)
      },
      lose() {
        stream.close()
        lost('The device has gone')
      },
    }
    streams.add(stream)
    return stream
  }

  const openSoundSystem: OpenSoundSystem = (devicesChanged) => {
    const own = new Set<Stream>()
    const keep = (stream: Stream) => {
      own.add(stream)
      return stream
    }
    listeners.add(devicesChanged)
    devicesChanged(lists())

    return {
      openInput: async (id, hear, lost) => {
        const pass = (device: MemoryDevice, block: Block) => {
          device.sound(block)
          hear(block)
        }
        return keep(await open(inputs, id, pass, lost))
      },
      openOutput: async (id, fill, lost) => {
        const pass = (device: MemoryDevice, block: Block) => {
          fill(block)
          device.sound(block)
        }
        return keep(await open(outputs, id, pass, lost))
      },
      async close() {
        listeners.delete(devicesChanged)
        for (const stream of own) stream.close()
      },
    }
  }

  return {
    mouth: plug(inputs, 'mouth'),
    ears: plug(outputs, 'ears'),
    plugInput: (id: string, more?: Partial<AudioDevice>) => plug(inputs, id, more),
    plugOutput: (id: string, more?: Partial<AudioDevice>) => plug(outputs, id, more),
    unplug,
    openSoundSystem,
    clock,
  }
}

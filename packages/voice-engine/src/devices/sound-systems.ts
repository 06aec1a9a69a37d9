import type { NativeAudioBackend } from '@brondal/shared/audio/records.ts'
import type { AudioDevices, OpenSoundSystem, SoundSystem, Stream } from '../device.ts'

type Direction = 'capture' | 'playback'
type OpenSystem = {
  system: SoundSystem
  devices: AudioDevices | null
  hasDevices: Promise<void>
  /** Each stands for a stream. */
  uses: Set<object>
}

type Needs = {
  loadBackend(backend: NativeAudioBackend): Promise<OpenSoundSystem>
  devicesChanged(devices: AudioDevices): void
}

/**
 * The sound systems that people have chosen for speaking and for hearing, mostly one for both. One that is no longer
 * chosen stays until its last stream is closed.
 */
export function createSoundSystems({ loadBackend, devicesChanged }: Needs) {
  const open = new Map<OpenSoundSystem, OpenSystem>()
  const chosen: Partial<Record<Direction, OpenSystem>> = {}
  const wanted: Partial<Record<Direction, NativeAudioBackend>> = {}
  const choosing: Partial<Record<Direction, Promise<void>>> = {}
  let isClosed = false

  async function load(direction: Direction, backend: NativeAudioBackend): Promise<void> {
    wanted[direction] = backend
    const openSoundSystem = await loadBackend(backend).catch((error) => {
      console.error(`[native-voice] the audio backend ${backend} cannot be used:`, error)
      return openNothing
    })
    if (isClosed || wanted[direction] !== backend) return
    chosen[direction] = open.get(openSoundSystem) ?? start(openSoundSystem)
    tellDevices()
    closeUnused()
  }

  function start(openSoundSystem: OpenSoundSystem): OpenSystem {
    const firstList = Promise.withResolvers<void>()
    const opened = { devices: null, hasDevices: firstList.promise, uses: new Set() } as unknown as OpenSystem
    open.set(openSoundSystem, opened)
    opened.system = openSoundSystem((devices) => {
      opened.devices = devices
      firstList.resolve()
      if (Object.values(chosen).includes(opened)) tellDevices()
    })
    return opened
  }

  function tellDevices(): void {
    const { capture, playback } = chosen
    if (!capture?.devices || !playback?.devices) return
    devicesChanged({ ...capture.devices, outputs: playback.devices.outputs })
  }

  function closeUnused(): void {
    for (const [openSoundSystem, opened] of open) {
      if (opened.uses.size > 0 || Object.values(chosen).includes(opened)) continue
      open.delete(openSoundSystem)
      opened.system.close()
    }
  }

  return {
    choose(direction: Direction, backend: NativeAudioBackend): void {
      choosing[direction] = load(direction, backend)
    },

    /** Waits until the system knows its devices, which takes a moment after the start. */
    async openStream(
      direction: Direction,
      openOn: (system: SoundSystem) => Promise<Stream>,
    ): Promise<Stream> {
      await choosing[direction]
      if (isClosed) throw new Error('The audio thread is ending.')
      const { system, uses, hasDevices } = chosen[direction]!
      const use = {}
      uses.add(use)
      const release = () => {
        uses.delete(use)
        closeUnused()
      }
      try {
        await hasDevices
        const stream = await openOn(system)
        return {
          isExclusive: stream.isExclusive,
          start: () => stream.start(),
          stop: () => stream.stop(),
          close() {
            stream.close()
            release()
          },
        }
      } catch (error) {
        release()
        throw error
      }
    },

    async close(): Promise<void> {
      isClosed = true
      await Promise.all([...open.values()].map(({ system }) => system.close()))
      open.clear()
    },
  }
}

/** Stands for a backend whose library is missing. */
const openNothing: OpenSoundSystem = (devicesChanged) => {
  const fail = async () => {
    throw new Error('The sound library is missing.')
  }
  devicesChanged({ inputs: [], outputs: [] })
  return { openInput: fail, openOutput: fail, close: async () => {} }
}

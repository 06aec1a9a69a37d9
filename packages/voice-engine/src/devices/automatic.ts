import type { AudioDevices, OpenSoundSystem, SoundSystem } from '../device.ts'
import { INPUT_PREFIX, OUTPUT_PREFIX } from './alsa/device-list.ts'
import { NO_SERVER, openSoundSystem as openServer } from './pulse.ts'

/**
 * The sound server, or the sound cards themselves where there is none. It gets them as soon as it comes. When it goes, it
 * will be back, and would not find the cards that we have taken.
 */
export const openSoundSystem: OpenSoundSystem = (devicesChanged) => {
  // Whoever names a server means that one.
  let mayUseCards = !process.env.PULSE_SERVER
  let cards: Promise<SoundSystem> | undefined

  async function openCards(): Promise<SoundSystem> {
    const alsa = await import('./alsa.ts')
    return alsa.openSoundSystem((devices) => {
      if (mayUseCards) devicesChanged(hasCard(devices) ? devices : NO_SERVER)
    })
  }

  const server = openServer((devices) => {
    if (devices !== NO_SERVER) mayUseCards = false
    if (!mayUseCards) return devicesChanged(devices)
    cards = openCards()
    // Its library is missing.
    cards.catch(() => devicesChanged(NO_SERVER))
  })

  return {
    openInput: async (id, ...heard) =>
      ((id.startsWith(INPUT_PREFIX) && (await cards)) || server).openInput(id, ...heard),
    openOutput: async (id, ...played) =>
      ((id.startsWith(OUTPUT_PREFIX) && (await cards)) || server).openOutput(id, ...played),
    async close() {
      const opened = await cards?.catch(() => undefined)
      await Promise.all([server.close(), opened?.close()])
    },
  }
}

/** Without one, the default leads nowhere. */
const hasCard = ({ inputs, outputs }: AudioDevices) => [...inputs, ...outputs].some((one) => one.isExclusive)

import { readFile } from 'node:fs/promises'
import type { AudioDevice, AudioDevices } from '../../device.ts'

export const INPUT_PREFIX = 'ma-alsa-in:'
export const OUTPUT_PREFIX = 'ma-alsa-out:'

/** The sound cards that the system has now, after the device that leads to its default. */
export async function readAlsaDevices(): Promise<AudioDevices> {
  return alsaDevices(await readProc('cards'), await readProc('pcm'))
}

/** From lines such as " 0 [PCH   ]: HDA-Intel - HDA Intel PCH" and "00-03: HDMI 0 : HDMI 0 : playback 1". */
export function alsaDevices(cards: string, pcms: string): AudioDevices {
  const cardNames = new Map(
    [...cards.matchAll(/^ *(\d+) \[[^\]\n]*\]: (.* - .*)$/gm)].map(([, card, names]) => [
      Number(card),
      names!.slice(names!.indexOf(' - ') + 3),
    ]),
  )
  const devices = [...pcms.matchAll(/^(\d+)-(\d+): (.*?) : .*$/gm)].map(([line, card, device, name]) => {
    const address = `hw:${Number(card)},${Number(device)}`
    return { line, address, name: `${cardNames.get(Number(card)) ?? card}: ${name} (${address})` }
  })
  const list = (prefix: string, direction: string): AudioDevice[] =>
    [
      { address: 'default', name: 'default' },
      ...devices.filter(({ line }) => line.includes(` : ${direction}`)),
    ].map(({ address, name }) => ({
      id: prefix + address,
      name,
      driver: 'ALSA',
      isDefault: address === 'default',
      isExclusive: isCard(address),
    }))
  return { inputs: list(INPUT_PREFIX, 'capture'), outputs: list(OUTPUT_PREFIX, 'playback') }
}

/** All other addresses of ALSA lead to a card or to the sound server. */
export const isCard = (address: string) => address.startsWith('hw:')

/** Without any sound card, there is no such file. */
const readProc = (name: string) => readFile(`/proc/asound/${name}`, 'utf8').catch(() => '')

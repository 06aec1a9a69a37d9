import { applyBrowserOutputSinkToMedia } from '../audio/output-sink.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import type { Sound } from './packs.ts'

/** More at the same time would only drown people out. */
const MAX_SOUNDS = 8

const sounding = new Set<Sound>()

/** Plays a file of a pack without the voice engine, beside whatever sounds already. */
export async function playInPage(
  sound: Sound,
  { volume, mayOverlap }: { volume: number; mayOverlap: boolean },
): Promise<void> {
  const { packId, file } = sound
  const isSounding = [...sounding].some((other) => other.packId === packId && other.file === file)
  if (sounding.size === MAX_SOUNDS || (isSounding && !mayOverlap)) return
  sounding.add(sound)
  let address = ''
  const end = () => {
    sounding.delete(sound)
    URL.revokeObjectURL(address)
  }
  try {
    const { data } = await brondalInvoke('soundPacks.readSound', { packId, file })
    address = URL.createObjectURL(new Blob([new Uint8Array(data)]))
    const player = new Audio(address)
    player.volume = volume
    for (const last of ['ended', 'pause', 'error']) player.addEventListener(last, end, { once: true })
    await applyBrowserOutputSinkToMedia(player)
    await player.play()
  } catch (error) {
    end()
    throw error
  }
}

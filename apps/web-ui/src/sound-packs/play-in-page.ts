import { applyBrowserOutputSinkToMedia } from '../audio/output-sink.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import type { Sound } from './packs.ts'

let latest: HTMLAudioElement | undefined

/** Plays a file of a pack without the voice engine. */
export async function playInPage(
  { packId, file }: Sound,
  { volume, mayOverlap }: { volume: number; mayOverlap: boolean },
): Promise<void> {
  const { data } = await brondalInvoke('soundPacks.readSound', { packId, file })
  const address = URL.createObjectURL(new Blob([new Uint8Array(data)]))
  const player = new Audio(address)
  player.volume = volume
  for (const end of ['ended', 'pause', 'error'])
    player.addEventListener(end, () => URL.revokeObjectURL(address), { once: true })
  await applyBrowserOutputSinkToMedia(player)
  if (!mayOverlap) latest?.pause()
  latest = player
  await player.play()
}

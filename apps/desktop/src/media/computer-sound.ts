import { recordComputerSound } from '@brondal/voice-engine/computer-sound/computer-sound.ts'

/**
 * What the computer plays, for the page that shares it: as long as it reads. It comes by the address of a file, since a
 * worker of the page can read that, and neither side does anything else with it on the way.
 */
export async function answerComputerSound(): Promise<Response> {
  // Elsewhere, Chromium may know a way.
  if (process.platform !== 'linux') return new Response(null, { status: 501 })
  const sound = await recordComputerSound()
  if (!sound) return new Response(null, { status: 503 })
  return new Response(sound, {
    headers: { 'content-type': 'application/octet-stream', 'cache-control': 'no-store' },
  })
}

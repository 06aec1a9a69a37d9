import { connectPort } from '@brondal/threads/port.ts'
import { startThread } from '@brondal/threads/start-thread.ts'
import { isAudioEngineAvailable } from '../devices/available.ts'

/** What the thread tells. */
export type ComputerSoundNews = {
  /** Where the sound can be read. Null without a sound server. */
  began(address: string | null): void
}

/**
 * Records all that this computer plays, without the sounds and voices of this program. Answers the address where one page
 * can read it: left and right in turns, as 32-bit floats, 48,000 pairs in each second of the system's clock. It ends with
 * that page. Null without PulseAudio, or PipeWire in its place.
 */
export async function recordComputerSound(): Promise<string | null> {
  if (process.platform !== 'linux' || !isAudioEngineAvailable()) return null
  const address = Promise.withResolvers<string | null>()
  const { worker } = startThread(new URL('recording-thread.ts', import.meta.url), 'computer sound')
  connectPort(worker, { began: address.resolve } satisfies ComputerSoundNews)
  worker.on('error', (error) => console.error('[screen-share] the sound of the computer has failed:', error))
  worker.on('exit', () => address.resolve(null))
  return address.promise
}

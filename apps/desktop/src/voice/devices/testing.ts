/*
 * Helps tests to wait for streams, plug in ALSA cards and provide a device that fails to open.
 */
import { soon } from '@brondal/shared/testing/soon.ts'
import type { createMemoryEngine } from '@brondal/voice-engine/testing/memory-engine.ts'

type Memory = Pick<ReturnType<typeof createMemoryEngine>, 'engine' | 'alsa'>

/** Settles when they are open. */
export const waitForDevices = ({ engine }: Memory, input: string | undefined, output: string | undefined) =>
  soon(() => {
    const { input: mouth, output: ears } = engine.streams()
    if (mouth?.deviceId !== input || ears?.deviceId !== output)
      throw new Error(`The devices are ${mouth?.deviceId} and ${ears?.deviceId}.`)
  })

export function plugCard({ alsa }: Memory, id: string) {
  // An id such as "ma-alsa-out:hw:1,0" counts as exclusive, "ma-alsa-out:default" does not.
  const kind = { driver: 'ALSA', isExclusive: id.includes(':hw:') }
  return id.includes('in:') ? alsa.plugInput(id, kind) : alsa.plugOutput(id, kind)
}

/** For `ready` of a device that does not open. */
export function refuse(reason: string): Promise<never> {
  const refusal = Promise.reject(new Error(reason))
  // The empty handler keeps the rejection from being reported as unhandled before somebody awaits
  // it; the returned promise still rejects.
  refusal.catch(() => {})
  return refusal
}

import type { AudioNews } from './messages.ts'
import type { VoiceCounters } from './voice-counters.ts'

/** Adds up what is counted, and tells it once a second. */
export function gatherCounts(tell: AudioNews['counted']): AudioNews['counted'] {
  let sum: Partial<VoiceCounters> = {}
  let isWaiting = false

  function tellSum(): void {
    tell(sum)
    sum = {}
    isWaiting = false
  }

  return (more) => {
    for (const [key, count] of Object.entries(more) as [keyof VoiceCounters, number][]) {
      sum[key] = (sum[key] ?? 0) + count
    }
    if (!isWaiting) setTimeout(tellSum, 1000).unref()
    isWaiting = true
  }
}

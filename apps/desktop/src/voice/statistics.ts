/*
 * Logs every 30 seconds how much voice was sent and received, what was counted and how busy the
 * computer was. One sampler serves the whole module and remembers the previous totals, from which
 * each line takes its differences. Switching it off writes a last line for the time that remains.
 */
import { takeVoiceStatsCounters } from './statistics/counters.ts'
import { formatVoiceStatsLine, type VoiceStats } from './statistics/line.ts'
import { measureLoad } from './statistics/load.ts'

const INTERVAL_MS = 30_000

type Source = () => VoiceStats | null
let sampler: ReturnType<typeof startSampler> | null = null

/** Every 30 seconds the log tells how voice fares. Settles once the last line is written. */
export async function setVoiceStatsActive(isActive: boolean, source: Source = () => null): Promise<void> {
  // While a sampler runs, another activation changes nothing, and its source is ignored.
  if (isActive) sampler ??= startSampler(source)
  else {
    const last = sampler
    sampler = null
    await last?.end()
  }
}

function startSampler(source: Source) {
  const load = measureLoad()
  let since = performance.now()
  let last = source()
  // Dropped, so that the first line leaves out what was counted before the start.
  takeVoiceStatsCounters()
  const timer = setInterval(writeInterval, INTERVAL_MS).unref()

  /** Bytes since the last line. Another connection counts anew. */
  function bytesSince(before: VoiceStats | null, stats: VoiceStats | null) {
    // From 5000 to 8000 bytes on one connection gives 3000. After a change of connection the
    // interval gives 0, and the new totals become the base.
    if (!stats || stats.connectionBind !== (before?.connectionBind ?? 0)) return { received: 0, sent: 0 }
    return {
      received: Math.max(0, stats.voiceBytesReceived - (before?.voiceBytesReceived ?? 0)),
      sent: Math.max(0, stats.voiceBytesSent - (before?.voiceBytesSent ?? 0)),
    }
  }

  async function writeInterval(): Promise<void> {
    try {
      const stats = source()
      const seconds = Math.round((performance.now() - since) / 1000)
      const { received, sent } = bytesSince(last, stats)
      const counters = takeVoiceStatsCounters()
      since = performance.now()
      last = stats ?? last
      const line = formatVoiceStatsLine(seconds, counters, received, sent, stats, await load.sampleLoad())
      if (line) console.info(line)
    } catch (error) {
      console.warn('[voice-stats] sample failed', error)
    }
  }

  return {
    end(): Promise<void> {
      clearInterval(timer)
      // Begun before load.end(), so the delays are read while the histogram still measures.
      const written = writeInterval()
      load.end()
      return written
    },
  }
}

import type { NativeAudioBackend } from '@brondal/shared/audio/records.ts'
import { COUNTER_KEYS, type VoiceCounters } from '@brondal/voice-engine/voice-counters.ts'
import type { Load } from './load.ts'

/** Of the server that people speak and listen on. */
export type VoiceStatsSnapshot = {
  pingMs: number | null
  /** How often another server was bound: its bytes count from 0. */
  connectionBind: number
  voiceBytesReceived: number
  voiceBytesSent: number
  jitterMs: number
}

/** What is known of voice at one moment. */
export type VoiceStats = VoiceStatsSnapshot & {
  captureBackend: NativeAudioBackend
  playbackBackend: NativeAudioBackend
  mode: 'ptt' | 'vad' | 'continuous'
  noiseSuppression: number
  /** Whether speech is changed before it is sent, or at least listened to. */
  processedTransmit: boolean
}

/** Null for an interval in which nothing has happened. */
export function formatVoiceStatsLine(
  seconds: number,
  counters: VoiceCounters,
  receivedBytes: number,
  sentBytes: number,
  stats: VoiceStats | null,
  load: Load,
): string | null {
  const hasCounted = Object.values(counters).some((count) => count > 0)
  if (!hasCounted && receivedBytes <= 0 && sentBytes <= 0) return null
  const rate = (bytes: number) => (seconds > 0 ? Math.round((bytes * 8) / seconds / 1000) : 0)
  const fields = {
    ...Object.fromEntries(COUNTER_KEYS.map((key) => [key, counters[key]])),
    ping: `${stats?.pingMs ?? '?'}ms`,
    rx: `${rate(receivedBytes)}kbps`,
    tx: `${rate(sentBytes)}kbps`,
    loopP99: `${load.loopP99}ms`,
    loopMax: `${load.loopMax}ms`,
    cpuSys: `${load.cpuSys}%`,
    cpuMain: `${load.cpuMain}%`,
    cpuRenderer: `${load.cpuRenderer}%`,
    cpuGpu: `${load.cpuGpu}%`,
    ...(stats && {
      capture: stats.captureBackend,
      playback: stats.playbackBackend,
      mode: stats.mode,
      ns: stats.noiseSuppression,
      procTx: Number(stats.processedTransmit),
      jitter: `${stats.jitterMs}ms`,
    }),
  }
  const texts = Object.entries(fields).map(([key, value]) => `${key}=${value}`)
  return `[voice-stats] ${seconds}s ${texts.join(' ')}`
}

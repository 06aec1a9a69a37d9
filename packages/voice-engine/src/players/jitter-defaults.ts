/** A client's stored latency of exactly this means that none was chosen. */
export const IMPLICIT_CLIENT_LATENCY_MS = 100

export const { DEFAULT_JITTER_LATENCY_MS, MIN_JITTER_LATENCY_MS } = resolveJitterDefaults(
  process.env,
  process.platform,
)

/** The time from what somebody says to its sound: the longer it is, the more of the network's unrest it hides. */
export function resolveJitterDefaults(environment: NodeJS.ProcessEnv, platform: NodeJS.Platform) {
  const { BRD_AUDIO_JITTER_MS = '', BRD_AUDIO_LOW_CPU = '' } = environment
  const wantedMs = Number(BRD_AUDIO_JITTER_MS)
  if (wantedMs >= 80 && wantedMs <= 400) return latencies(Math.round(wantedMs), 80)
  if (['1', 'true'].includes(BRD_AUDIO_LOW_CPU)) return latencies(250, 150)
  return platform === 'linux' ? latencies(180, 120) : latencies(160, 140)
}

function latencies(DEFAULT_JITTER_LATENCY_MS: number, MIN_JITTER_LATENCY_MS: number) {
  return { DEFAULT_JITTER_LATENCY_MS, MIN_JITTER_LATENCY_MS }
}

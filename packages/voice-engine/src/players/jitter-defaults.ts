/** A client's stored latency of exactly this means that none was chosen. */
export const IMPLICIT_CLIENT_LATENCY_MS = 100

export const { DEFAULT_JITTER_LATENCY_MS, MIN_JITTER_LATENCY_MS, UNCHOSEN_LATENCY_MS } =
  resolveJitterDefaults(process.env, process.platform)

/**
 * The time from what somebody says to its sound: the longer it is, the more of the network's unrest it hides. Where
 * neither people nor the environment choose one, it is null and adapts to the line.
 */
export function resolveJitterDefaults(environment: NodeJS.ProcessEnv, platform: NodeJS.Platform) {
  const { BRD_AUDIO_JITTER_MS = '', BRD_AUDIO_LOW_CPU = '' } = environment
  const wantedMs = Number(BRD_AUDIO_JITTER_MS)
  if (wantedMs >= 80 && wantedMs <= 400) return chosen(Math.round(wantedMs), 80)
  if (['1', 'true'].includes(BRD_AUDIO_LOW_CPU)) return chosen(250, 150)
  const [standard, lowest] = platform === 'linux' ? [180, 120] : [160, 140]
  return { ...chosen(standard, lowest), UNCHOSEN_LATENCY_MS: null }
}

function chosen(standard: number, lowest: number) {
  return {
    DEFAULT_JITTER_LATENCY_MS: standard,
    MIN_JITTER_LATENCY_MS: lowest,
    UNCHOSEN_LATENCY_MS: standard as number | null,
  }
}

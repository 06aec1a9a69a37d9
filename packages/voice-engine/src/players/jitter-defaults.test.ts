/*
 * Checks which latencies voices get from the environment and the platform: a wanted number counts
 * first, then the switch for a slow processor, then the platform.
 */
import { expect, test } from 'vitest'
import { resolveJitterDefaults } from './jitter-defaults.ts'

// 79 and 401 lie just outside the range of 80 to 400 and are passed over, so the switch decides
// about the second: 250. Neither 'much' nor 'no' means anything.
test.each<{
  platform?: NodeJS.Platform
  environment?: NodeJS.ProcessEnv
  latencies: [standard: number, lowest: number, unchosen: number | null]
}>([
  { latencies: [180, 120, null] },
  { platform: 'win32', latencies: [160, 140, null] },
  { environment: { BRD_AUDIO_JITTER_MS: '250.4', BRD_AUDIO_LOW_CPU: '1' }, latencies: [250, 80, 250] },
  { environment: { BRD_AUDIO_JITTER_MS: '79' }, latencies: [180, 120, null] },
  { environment: { BRD_AUDIO_JITTER_MS: '401', BRD_AUDIO_LOW_CPU: 'true' }, latencies: [250, 150, 250] },
  { environment: { BRD_AUDIO_JITTER_MS: 'much', BRD_AUDIO_LOW_CPU: 'no' }, latencies: [180, 120, null] },
])('voices wait $latencies ms with $environment on $platform', ({ platform, environment, latencies }) => {
  const defaults = resolveJitterDefaults(environment ?? {}, platform ?? 'linux')
  const { DEFAULT_JITTER_LATENCY_MS, MIN_JITTER_LATENCY_MS, UNCHOSEN_LATENCY_MS } = defaults
  expect([DEFAULT_JITTER_LATENCY_MS, MIN_JITTER_LATENCY_MS, UNCHOSEN_LATENCY_MS]).toEqual(latencies)
})

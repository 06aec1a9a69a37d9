import type { AppInfoCandidate } from '../application/build-stamp.ts'

const NATIVE_SWITCH = 'QUORV_DISABLE_VOICE_PLAYBACK'
const OWN_SWITCH = 'BRONDAL_DISABLE_VOICE_PLAYBACK'
const LONGEST_VALUE = 200

type Environment = Record<string, string | undefined>
type DiagnosticLine = { level: 'info' | 'warn'; text: string }

/** The native module knows the switch by a name of its own. */
export function applyNativeVoiceEnvAliases(environment: Environment): boolean {
  const value = environment[OWN_SWITCH]
  if (value !== undefined) environment[NATIVE_SWITCH] = value
  return value !== undefined
}

/** Which build this is, by each of its stamps. They differ where an installation is a mix. */
export function describeAppInfoStamps(candidates: AppInfoCandidate[]): DiagnosticLine[] {
  const lines = candidates.map((candidate): DiagnosticLine => {
    const { label, path, status } = candidate
    const found = { ok: candidate.stamp, invalid: `invalid (${candidate.error})`, missing: 'missing' }[status]
    return { level: 'info', text: `[app-info] ${label}: ${found} — ${path}` }
  })
  const stamps = new Set(candidates.flatMap(({ stamp }) => stamp ?? []))
  if (stamps.size < 2) return lines
  const text =
    '[app-info] WARNING: app-info.json stamps differ — the newest one is used; the install may be a mix of two versions (interrupted / partial update). Reinstalling the package fixes it.'
  return [...lines, { level: 'warn', text }]
}

/** What the environment changes about the sound. */
export function describeAudioEnvOverrides(environment: Environment): DiagnosticLine[] {
  const names = Object.keys(environment).filter((name) => name.startsWith('BRD_AUDIO_'))
  const overrides = names.sort().map((name): DiagnosticLine => {
    return { level: 'info', text: `[startup] env ${name}=${shorten(environment[name])}` }
  })
  const name = environment[OWN_SWITCH] === undefined ? NATIVE_SWITCH : OWN_SWITCH
  const value = environment[name]
  if (value === undefined) return overrides
  const effect = /^(1|tr)/.test(value)
    ? '— native peer voice playback is DISABLED (UI sounds still play)'
    : 'is set (not "1"/"true" — native ignores it)'
  return [{ level: 'warn', text: `[startup] ${name}=${shorten(value)} ${effect}` }, ...overrides]
}

function shorten(value = ''): string {
  return value.length > LONGEST_VALUE ? `${value.slice(0, LONGEST_VALUE)}…` : value
}

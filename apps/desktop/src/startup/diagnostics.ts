const NATIVE_SWITCH = 'QUORV_DISABLE_VOICE_PLAYBACK'
const OWN_SWITCH = 'BRONDAL_DISABLE_VOICE_PLAYBACK'
const LONGEST_VALUE = 200

type Environment = Record<string, string | undefined>
export type DiagnosticLine = { level: 'info' | 'warn'; text: string }

/** The native module knows the switch by a name of its own. */
export function applyNativeVoiceEnvAliases(environment: Environment): boolean {
  const value = environment[OWN_SWITCH]
  if (value !== undefined) environment[NATIVE_SWITCH] = value
  return value !== undefined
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

import { createHash } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { pipeline } from 'node:stream/promises'
import { CONNECTION_NODE } from '@brondal/native-bridge/load.ts'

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

/** Which build of the connection module runs. */
export async function describeNativeDigest(version: string, nativePath: string | undefined): Promise<string> {
  const module = `[startup] version ${version} — ${CONNECTION_NODE}`
  if (!nativePath) return `${module} not found`
  try {
    // A module can be a folder that names its script.
    const file = createRequire(import.meta.url).resolve(nativePath)
    const hash = createHash('sha256')
    const [{ size }] = await Promise.all([stat(file), pipeline(createReadStream(file), hash)])
    return `${module} sha256=${hash.digest('hex')} size=${size} (${nativePath})`
  } catch (error) {
    return `${module} sha256 failed: ${(error as Error).message} (${nativePath})`
  }
}

function shorten(value = ''): string {
  return value.length > LONGEST_VALUE ? `${value.slice(0, LONGEST_VALUE)}…` : value
}

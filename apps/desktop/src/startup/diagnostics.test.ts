import { expect, test } from 'vitest'
import { applyNativeVoiceEnvAliases, describeAudioEnvOverrides } from './diagnostics.ts'

const DISABLED = '— native peer voice playback is DISABLED (UI sounds still play)'
const IGNORED = 'is set (not "1"/"true" — native ignores it)'

test.each([
  { environment: { PATH: '/bin' }, lines: [] },
  {
    environment: { BRD_AUDIO_LOW_CPU: '1', BRD_AUDIO_JITTER_MS: '9'.repeat(201) },
    lines: [
      `info [startup] env BRD_AUDIO_JITTER_MS=${'9'.repeat(200)}…`,
      'info [startup] env BRD_AUDIO_LOW_CPU=1',
    ],
  },
  {
    environment: { BRONDAL_DISABLE_VOICE_PLAYBACK: 'yes', QUORV_DISABLE_VOICE_PLAYBACK: '1' },
    lines: [`warn [startup] BRONDAL_DISABLE_VOICE_PLAYBACK=yes ${IGNORED}`],
  },
  {
    environment: { QUORV_DISABLE_VOICE_PLAYBACK: 'true' },
    lines: [`warn [startup] QUORV_DISABLE_VOICE_PLAYBACK=true ${DISABLED}`],
  },
])('the log names what the environment changes: $environment', ({ environment, lines }) => {
  expect(describeAudioEnvOverrides(environment).map(({ level, text }) => `${level} ${text}`)).toEqual(lines)
})

test('the native module gets the switch by its own name', () => {
  const environment = { BRONDAL_DISABLE_VOICE_PLAYBACK: '1' }
  expect(applyNativeVoiceEnvAliases(environment)).toBe(true)
  expect(environment).toHaveProperty('QUORV_DISABLE_VOICE_PLAYBACK', '1')
  expect(applyNativeVoiceEnvAliases({})).toBe(false)
})

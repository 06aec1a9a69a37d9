// @vitest-environment jsdom
import type { VoiceState } from '@brondal/shared/voice/records.ts'
import { act } from 'react'
import { expect, test } from 'vitest'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { VoiceButtons } from './VoiceButtons.tsx'

/**
 * Muted here while the microphone is open on another server.
 */
const elsewhere = { muted: true, micElsewhereActive: true }
// Only the first case meets all three conditions of `isElsewhere`, and it relies on `nativeVoice`
// being set in the initial state. Without it the button works as usual. Being deafened wins over
// both, so that people can undo it.
test.each<{ voice: Partial<VoiceState>; says: string }>([
  {
    voice: elsewhere,
    says: 'Hier hörst du niemanden, solange dein Mikrofon auf einem anderen Server an ist',
  },
  { voice: { ...elsewhere, nativeVoice: false }, says: 'Lautsprecher ausschalten' },
  { voice: { ...elsewhere, deafened: true }, says: 'Lautsprecher einschalten' },
])('with $voice the speakers say "$says"', async ({ voice, says }) => {
  const { voiceState } = useClientStore.getInitialState()
  resetStore({ connectionState: 'connected', voiceState: { ...voiceState, ...voice } })
  const page = await draw(<VoiceButtons connected />)
  // The microphone and recording buttons are drawn too, so one matching title is enough.
  expect([...page.querySelectorAll('button')].map(({ title }) => title)).toContain(says)
})

// Being away disables the microphone button only when it is also silent elsewhere.
test('whoever is away here and heard elsewhere can end that', async () => {
  const { invoke } = connectBridge()
  const { voiceState } = useClientStore.getInitialState()
  resetStore({ connectionState: 'connected', away: true, voiceState: { ...voiceState, ...elsewhere } })
  const page = await draw(<VoiceButtons connected />)
  const button = [...page.querySelectorAll('button')].find(({ title }) => title === 'Mikrofon ausschalten')!
  await act(async () => button.click())
  // `muted` is already true here. Sending true again shows that the click mutes outright instead
  // of flipping the value, which would open the microphone.
  expect(invoke.mock.calls.find(([name]) => name === 'voice.setMuted')?.[1]).toBe(true)
})

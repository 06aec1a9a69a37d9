// @vitest-environment jsdom

import type { ServerInfo } from '@brondal/shared/info-panel/records.ts'
import type { VoiceState } from '@brondal/shared/voice/records.ts'
import { act } from 'react'
import { beforeEach, expect, test } from 'vitest'
import { webAddressOf } from '../pictures/testing.ts'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { Toolbar } from './Toolbar.tsx'

// One test below stores hotkeys, which the next would otherwise read.
beforeEach(() => localStorage.clear())

const bert = { userId: 'u-5', nickname: 'Bert' }
// A missing `look` means neither pressed nor claiming. The order of precedence shows in the mixed
// cases: a microphone that is active elsewhere outranks both push-to-talk and a whisper. A muted
// whisper lacks the line about ending it, because `endsWhisper` wants an open microphone.
test.each<{ voice: Partial<VoiceState>; says: string; look?: 'pressed' | 'claim' }>([
  { voice: {}, says: 'Mikrofon ausschalten' },
  { voice: { muted: true }, says: 'Mikrofon einschalten', look: 'pressed' },
  {
    voice: { muted: true, micElsewhereActive: true },
    says: 'Mikrofon hier aktivieren (andere Server stumm)',
    look: 'claim',
  },
  {
    voice: { muted: true, micElsewhereActive: true, pushToTalk: true },
    says: 'Mikrofon hier aktivieren (andere Server stumm)',
    look: 'claim',
  },
  {
    voice: { pushToTalk: true },
    says: 'Mikrofon an — Push-to-Talk-Taste halten zum Sprechen (kein Mute nötig)\nPush-to-Talk-Taste: F8',
  },
  {
    voice: { pushToTalk: true, whisperHeld: true, whisperTarget: bert },
    says: 'Whisper aktiv → Bert\nKlicken beendet den Whisper',
  },
  { voice: { whisperHeld: true, muted: true }, says: 'Whisper aktiv', look: 'pressed' },
  {
    voice: { whisperHeld: true, muted: true, micElsewhereActive: true },
    says: 'Mikrofon hier aktivieren (andere Server stumm)',
    look: 'claim',
  },
])('with $voice the microphone says "$says"', async ({ voice, says, look }) => {
  // This binding is where the F8 in the push-to-talk tooltip comes from.
  localStorage.setItem('brondal.hotkeys', '{"ptt":"f8"}')
  // The initial state fills in the fields that a case leaves out. `pushToTalk` is switched off
  // before `voice` is spread, so a case can still switch it on.
  const { voiceState } = useClientStore.getInitialState()
  resetStore({ connectionState: 'connected', voiceState: { ...voiceState, pushToTalk: false, ...voice } })
  const page = await draw(<Toolbar />)
  // If no button has this title, `button` is undefined and the next statement throws, which fails
  // the test.
  const button = [...page.querySelectorAll('button')].find(({ title }) => title === says)!
  // `ariaPressed` reads the attribute and so is a string, hence `String(...)`. The claiming look
  // is a class and never goes with a pressed button here.
  expect([button.ariaPressed, button.className.includes('claims-microphone')]).toEqual([
    String(look === 'pressed'),
    look === 'claim',
  ])
})

// `Toolbar` treats reconnecting as connected for the away button alone. The microphone and speaker
// buttons do not look at the connection at all.
test('people can be silent and away while their server is out of reach', async () => {
  const { voiceState } = useClientStore.getInitialState()
  resetStore({ connectionState: 'reconnecting', voiceState: { ...voiceState, pushToTalk: false } })
  const page = await draw(<Toolbar />)
  // The buttons for recording and subscribing are drawn but disabled, so `:enabled` drops them.
  // The host button is not drawn before the server is connected.
  expect([...page.querySelectorAll<HTMLElement>('button:enabled')].map(({ title }) => title)).toEqual([
    'Abwesend setzen',
    'Abwesend-Optionen',
    'Mikrofon ausschalten',
    'Lautsprecher ausschalten',
  ])
})

test('a whisper ends at the microphone, also when whoever heard it has left', async () => {
  const { invoke } = connectBridge()
  const { voiceState } = useClientStore.getInitialState()
  resetStore({
    connectionState: 'connected',
    voiceState: { ...voiceState, whisperHeld: true, whisperTarget: bert },
  })
  const page = await draw(<Toolbar />)
  // The title goes on with the name and a second line, so only its start is compared.
  const button = [...page.querySelectorAll('button')].find(({ title }) => title.startsWith('Whisper aktiv'))!
  await act(async () => button.click())
  expect(invoke.mock.calls.map(([name]) => name)).toContain('voice.stopWhisper')
  // The microphone has to stay open: the click ends the whisper and must not mute as well.
  expect(useClientStore.getState().voiceState).toMatchObject({ muted: false, whisperHeld: false })
})

// A case without `says` expects no button. Spaces around an address are trimmed, while its letters
// stay as they are. A picture in the local network is drawn only where the server itself has that
// host; the port may differ.
test.each<{ server: Partial<ServerInfo>; says?: string; picture?: string }>([
  { server: { hostButtonUrl: ' HTTPS://club.example ' }, says: 'HTTPS://club.example' },
  {
    server: {
      hostButtonUrl: 'http://club.example',
      hostButtonTooltip: 'Our club',
      hostButtonIconUrl: 'https://club.example/a.png',
    },
    says: 'Our club',
    picture: 'https://club.example/a.png',
  },
  {
    server: { hostButtonUrl: 'http://club.example', hostButtonIconUrl: 'http://192.168.1.1/reboot' },
    says: 'http://club.example',
  },
  {
    server: {
      address: '192.168.1.7:9987',
      hostButtonUrl: 'http://club.example',
      hostButtonIconUrl: 'http://192.168.1.7:8123/icon.png',
    },
    says: 'http://club.example',
    picture: 'http://192.168.1.7:8123/icon.png',
  },
  { server: { hostButtonUrl: 'javascript:alert(1)', hostButtonTooltip: 'Our club' } },
  { server: { hostButtonUrl: ' ' } },
])('a server with $server has a button that says $says', async ({ server, says, picture }) => {
  resetStore({ connectionState: 'connected', serverInfo: server as ServerInfo })
  const page = await draw(<Toolbar />)
  // The button is found by its place right after the volume slider, so the slider must be shown
  // for this test to work. Without a button the label is undefined, which equals the missing
  // `says`.
  const button = page.querySelector('.master-volume + button')
  expect([button?.ariaLabel, webAddressOf(button?.querySelector('img'))]).toEqual([says, picture])
})

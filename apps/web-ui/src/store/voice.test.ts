// @vitest-environment jsdom
import type { VoiceState } from '@brondal/shared/records/identity-voice-state.ts'
import { beforeEach, expect, test, vi } from 'vitest'
import { connectServerTabs } from '../testing/server-tabs.ts'
import { createClientStore, initialState } from './client-store.ts'

// What one test leaves in storage, such as an away message, must not reach the next.
beforeEach(() => localStorage.clear())

/** A voice service that does as it is told, and remembers what that was. */
function startVoice() {
  let voice: VoiceState = initialState().voiceState
  const asked: unknown[][] = []
  // Builds one pair of channel and handler for Object.fromEntries. `apply` returns only the fields
  // that the request changes, and `never` as the type of the value lets each callback put it into
  // its field without a cast.
  const change = (name: string, apply: (value: never) => Partial<VoiceState>) => [
    `voice.${name}`,
    (value: never) => {
      asked.push([name, value])
      // A new object each time: voice.getState hands out `voice` itself, and an answer given
      // earlier must not change afterwards.
      voice = { ...voice, ...apply(value) }
    },
  ]
  const setAway = vi.fn()
  const main = connectServerTabs([], {
    'voice.getState': () => voice,
    'connection.setAway': setAway,
    ...Object.fromEntries([
      change('setMuted', (muted) => ({ muted })),
      change('setDeafened', (deafened) => ({ deafened, muted: deafened })),
      change('setPushToTalkHeld', (pttHeld) => ({ pttHeld })),
      change('setWhisperTarget', (whisperTarget) => ({ whisperTarget })),
      change('setWhisperHeld', (whisperHeld) => ({ whisperHeld })),
      change('stopWhisper', () => ({ whisperTarget: undefined })),
    ]),
  })
  // refreshVoiceState reads nothing unless voice.getState is served, and the store would miss what
  // the service made of a request.
  main.served.push('voice.getState', 'voice.setWhisperTarget')
  return { asked, setAway, state: createClientStore().getState }
}

test('the main process says what became of the microphone', async () => {
  const { state, asked } = startVoice()
  await state().toggleDeafened()
  expect(state().voiceState).toMatchObject({ deafened: true, muted: true })
  // The microphone opens for as long as the key is held.
  await state().setMuted(false)
  // With push-to-talk, setMuted(false) turns into setPushToTalkHeld(true), so `muted` keeps the
  // true that deafening gave it.
  expect(state().voiceState).toMatchObject({ pttHeld: true, muted: true })
  // `playSound` goes past the push-to-talk key and asks for setMuted itself.
  await state().setMuted(false, { playSound: true })
  expect(state().voiceState.muted).toBe(false)
  expect(asked.map(([name]) => name)).toEqual(['setDeafened', 'setPushToTalkHeld', 'setMuted'])
})

test('people who are away stay silent, and find their message again', async () => {
  const { state, asked, setAway } = startVoice()
  await state().toggleMuted()
  await state().setAway('Lunch', { all: true })
  // The microphone is muted by now, so this would open it. That is refused while away, and `asked`
  // still holds one entry.
  await state().toggleMuted()
  expect([state().away, asked]).toEqual(['Lunch', [['setMuted', true]]])
  await state().toggleAway()
  await state().toggleAway()
  // Coming back sends an empty message. Going away again with plain `true` sends the stored
  // 'Lunch', while `away` in the store holds true and not the text.
  expect([state().away, setAway.mock.calls]).toEqual([
    true,
    [
      [{ away: true, message: 'Lunch', all: true }],
      [{ away: false, message: '', all: false }],
      [{ away: true, message: 'Lunch', all: false }],
    ],
  ])
})

test('a whisper goes from one person to the next, and ends when it is chosen again', async () => {
  const { state, asked } = startVoice()
  const node = (id: string, name: string) => ({ id, name, type: 'user', parentId: null }) as const
  await state().handleContextAction('channel.whisper', { ...node('ch-3', 'Lobby'), type: 'channel' })
  // Another target replaces the channel at once, without a stopWhisper in between.
  await state().handleContextAction('user.whisper', node('u-5', 'Bob'))
  expect(state().voiceState).toMatchObject({ whisperHeld: true, whisperTarget: { clientIds: [5] } })
  await state().handleContextAction('user.whisper', node('u-5', 'Bob'))
  expect(state().voiceState).toMatchObject({ whisperHeld: false })
  expect(state().voiceState.whisperTarget).toBeUndefined()
  expect(asked.map(([name]) => name)).toEqual([
    ...['setWhisperTarget', 'setWhisperHeld', 'setWhisperTarget', 'setWhisperHeld'],
    ...['setWhisperHeld', 'stopWhisper'],
  ])
  expect(state().eventLog[0]?.text).toBe('Whisper an Bob beendet')
})

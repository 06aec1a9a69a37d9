// @vitest-environment jsdom
import type { VoiceState } from '@brondal/shared/voice/records.ts'
import { beforeEach, expect, test, vi } from 'vitest'
import { useClientStore } from '../store/client-store.ts'
import { connectToBoth } from '../testing/two-servers.ts'

beforeEach(() => localStorage.clear())

/** A voice service that does as it is told, and remembers what that was. */
async function startVoice() {
  let voice: VoiceState = useClientStore.getInitialState().voiceState
  const asked: unknown[][] = []
  // Gives a pair of channel name and handler for Object.fromEntries. The handler notes the call in
  // asked, then lays what apply returns over voice, with which voice.getState answers.
  const change = (name: string, apply: (value: never) => Partial<VoiceState>) => [
    `voice.${name}`,
    (value: never) => {
      asked.push([name, value])
      voice = { ...voice, ...apply(value) }
    },
  ]
  const setAway = vi.fn()
  const main = await connectToBoth({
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
  // refreshVoiceState does nothing unless voice.getState is served, so without this the store
  // would not read back what the fake did.
  main.served.push('voice.getState', 'voice.setWhisperTarget')
  return { ...main, asked, setAway }
}

test('the main process says what became of the microphone', async () => {
  const { state, asked } = await startVoice()
  await state().toggleDeafened()
  // The store asked only for deafened; muted comes from the answer, as the fake mutes along with
  // deafening.
  expect(state().voiceState).toMatchObject({ deafened: true, muted: true })
  // The microphone opens for as long as the key is held.
  await state().setMuted(false)
  // With push-to-talk on, setMuted(false) asks for setPushToTalkHeld, so muted keeps the value
  // that deafening gave it.
  expect(state().voiceState).toMatchObject({ pttHeld: true, muted: true })
  await state().setMuted(false, { isHeard: true })
  expect(state().voiceState.muted).toBe(false)
  expect(asked.map(([name]) => name)).toEqual(['setDeafened', 'setPushToTalkHeld', 'setMuted'])
})

test('people who are away stay silent, and find their message again', async () => {
  const { state, asked, setAway } = await startVoice()
  await state().toggleMuted()
  await state().setAway('Lunch', { all: true })
  await state().toggleMuted()
  // The second toggle would have unmuted, and is refused because people are away: asked holds one
  // call.
  expect([state().away, asked]).toEqual(['Lunch', [['setMuted', true]]])
  await state().toggleAway()
  await state().toggleAway()
  // Coming back sends an empty message. Going away again sends the remembered 'Lunch', yet the
  // state then holds true, not the text.
  expect([state().away, setAway.mock.calls]).toEqual([
    true,
    [
      [{ away: true, message: 'Lunch', all: true }, 'tab-2'],
      [{ away: false, message: '', all: false }, 'tab-2'],
      [{ away: true, message: 'Lunch', all: false }, 'tab-2'],
    ],
  ])
})

test('who goes to another tab meanwhile is not shown as away there', async () => {
  const { state, holdBack } = await startVoice()
  const release = holdBack('connection.setAway')
  // The request hangs while the tab changes. setAway took show from the first tab before waiting,
  // so the result must not land on tab-1.
  const leaving = state().setAway(true)
  await state().setActiveConnection('tab-1')
  release()
  await leaving
  expect(state().away).toBe(false)
})

test('a whisper goes from one person to the next, and ends when it is chosen again', async () => {
  const { state, asked } = await startVoice()
  const node = (id: string, name: string) => ({ id, name, type: 'user', parentId: null }) as const
  await state().handleContextAction('channel.whisper', { ...node('ch-3', 'Lobby'), type: 'channel' })
  await state().handleContextAction('user.whisper', node('u-5', 'Bob'))
  expect(state().voiceState).toMatchObject({ whisperHeld: true, whisperTarget: { clientIds: [5] } })
  // The same person again ends it: the last two names in asked are the key let go and then the
  // stop.
  await state().handleContextAction('user.whisper', node('u-5', 'Bob'))
  expect(state().voiceState).toMatchObject({ whisperHeld: false })
  expect(state().voiceState.whisperTarget).toBeUndefined()
  // Moving from the channel to Bob replaces the target directly; stopWhisper comes only at the
  // end.
  expect(asked.map(([name]) => name)).toEqual([
    ...['setWhisperTarget', 'setWhisperHeld', 'setWhisperTarget', 'setWhisperHeld'],
    ...['setWhisperHeld', 'stopWhisper'],
  ])
  expect(state().eventLog[0]?.text).toBe('Whisper an Bob beendet')
  await state().setMuted(true, { isHeard: true })
  await state().handleContextAction('user.whisper', node('u-5', 'Bob'))
  expect(state().uiToast).toContain('stumm')
})

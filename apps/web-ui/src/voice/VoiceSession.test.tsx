// @vitest-environment jsdom

import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { loadOpus } from '@brondal/opus/module.ts'
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import type { VoiceState } from '@brondal/shared/voice/records.ts'
import { act } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DEFAULT_CLIENT_AUDIO } from '../audio/client-volume.ts'
import type { ClientStore } from '../store/all-subjects.ts'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw } from '../testing/draw.tsx'
import { connectSoundDevices } from '../testing/sound-devices.ts'
import { resetStore } from '../testing/store.ts'
import { voicePlaybackClientId } from './played-frames.ts'
import { VoiceSession } from './VoiceSession.tsx'
import { FRAME_SAMPLES } from './voice-format.ts'

const CODEC = join(import.meta.dirname, '../../../../packages/opus/src/opus.wasm')
const BOB = 5
const SILENCE = Uint8Array.of(0xf8, 0xff, 0xfe)
const tabs = ['one', 'two'].map((id) => ({ id, label: id, address: id, state: 'connected' }) as const)
/**
 * One node is enough for the server to count as read.
 */
const tree: TreeNode[] = [{ id: 'server-root', type: 'server', name: 'One', parentId: null }]

let sound: ReturnType<typeof connectSoundDevices>
beforeEach(() => {
  localStorage.clear()
  sound = connectSoundDevices()
  // Answers with the codec from the disk, whatever is fetched. Each call makes a new Response, as
  // a body can be read only once.
  vi.stubGlobal('fetch', async () => new Response(await readFile(CODEC)))
  vi.spyOn(console, 'warn').mockReturnValue()
  const pushLocalEvent = vi.fn()
  resetStore({
    connections: tabs,
    activeConnectionId: 'one',
    connectionState: 'connected',
    tree,
    pushLocalEvent,
  })
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

async function openSession(voice: Partial<VoiceState> = {}) {
  // Comes before drawing, so that the session needs the page's engine from its first render.
  changeVoice({ nativeVoice: false, ...voice })
  // The name is longer than the browser's label, "Headset", which the microphone test below looks
  // for.
  const names = { inputDeviceName: 'Headset (PulseAudio)', outputDeviceName: '' }
  const bridge = connectBridge((name) => (name === 'voice.getAudioPreferences' ? names : undefined))
  await draw(<VoiceSession />)
  return bridge
}
const changeVoice = (voice: Partial<VoiceState>) =>
  useClientStore.setState(({ voiceState }) => ({ voiceState: { ...voiceState, ...voice } }))
const set = (state: Partial<ClientStore>) => act(async () => useClientStore.setState(state))
/** The machine may be busy with all other tests. */
const open = () => sound.microphones.filter(({ isOpen }) => isOpen)

test('one number names one person of one server', () => {
  // Without a connection, the client id stays as it is.
  expect([voicePlaybackClientId('abc', 1), voicePlaybackClientId(null, 7)]).toEqual([70_996_890, 7])
})

test('a page that comes back is silent until it knows that nobody else speaks', async () => {
  connectBridge()
  await draw(<VoiceSession />)
  // The engine's component is loaded lazily. Without waiting for an import that may have begun,
  // the empty list would prove nothing.
  await act(() => vi.dynamicImportSettled())
  expect(sound.contexts).toEqual([])
  await act(async () => {
    changeVoice({ nativeVoice: false })
    await vi.dynamicImportSettled()
  })
  await soon(() => expect(sound.contexts).toHaveLength(1))
})

test('whoever is turned off on one server is so only there, and only they', async () => {
  const { emit } = await openSession()
  await soon(() => expect(open()).toHaveLength(1))
  /** Whether Bob's number is heard on each tab. */
  async function heard(codec = 4): Promise<boolean[]> {
    // Counts how many sounds each tab adds. How loud they are does not matter, only whether there
    // are any.
    const counts: number[] = []
    for (const connectionId of ['one', 'two']) {
      const before = sound.played.length
      sound.clock.now += 10
      for (let packet = 0; packet < 5; packet += 1)
        emit('voice.framesReceived', [{ connectionId, clientId: BOB, codec, data: SILENCE }])
      // The decoder opens when somebody is first heard.
      await loadOpus()
      // Lets the work that waited for the decoder finish before the sounds are counted.
      await new Promise((resolve) => setTimeout(resolve))
      counts.push(sound.played.length - before)
    }
    return counts.map((count) => count > 0)
  }
  // Codecs 4 and 5 are played, 3 is dropped before it reaches the engine.
  expect([await heard(), await heard(5), await heard(3)]).toEqual([
    [true, true],
    [true, true],
    [false, false],
  ])
  const muted = { ...DEFAULT_CLIENT_AUDIO, muted: true }
  await set({ clientAudio: { [BOB]: { ...muted, uid: 'bob' } } })
  // Client id 5 is muted on the shown tab only; the same number on the other one has a playback id
  // of its own.
  expect(await heard()).toEqual([false, true])
  // Another tab is shown, and nothing of it has been read yet.
  await set({ activeConnectionId: 'two', clientAudio: {}, tree: [] })
  await set({ tree })
  expect(await heard()).toEqual([false, true])
  await set({ activeConnectionId: 'one', clientAudio: {}, tree: [] })
  // The empty settings are not applied while the tree is empty, so the mute from before still
  // holds.
  expect(await heard()).toEqual([false, true])
  // Somebody else has got his number.
  await set({ tree })
  // Now the tree is there and 5 has no entry, so the default replaces the mute.
  expect(await heard()).toEqual([true, true])
})

test('the chosen microphone speaks while the shown server is there', async () => {
  sound.devices.push({ kind: 'audioinput', deviceId: 'x1', label: 'Headset' })
  // The id is not one of the browser's, so the microphone has to be found by its name.
  await openSession({ inputDeviceId: 'ma-pulse-in:alsa_input.usb' })
  await soon(() => expect(open()).toMatchObject([{ deviceId: 'x1' }]))
  // Feeds a frame to closed microphones too, so one that went on sending would show. Taking the
  // calls out with splice leaves each round only its own.
  const speak = () => {
    for (const microphone of sound.microphones) microphone.hear(new Float32Array(FRAME_SAMPLES).fill(0.5))
    return vi
      .mocked(window.brondal!.send)
      .mock.calls.splice(0)
      .map(([name]) => name)
      .filter((name) => name.startsWith('voice.'))
  }
  expect(speak()).toEqual(['voice.sendFrame'])
  await act(async () => changeVoice({ muted: true }))
  expect(speak()).toEqual([])
  await act(async () => changeVoice({ micElsewhereActive: true }))
  // The changed mute state starts the microphone anew, which takes a while, so this tries until a
  // frame gets through.
  await soon(() => expect(speak()).toEqual(['voice.sendFrame']))
  // The tabs still count as connected, so the engine stays and only the microphone closes.
  await set({ connectionState: 'reconnecting' })
  expect([speak(), open()]).toEqual([[], []])
  await act(async () => changeVoice({ nativeVoice: true }))
  // With a native voice the whole component goes, and its cleanup closes the one context there
  // was.
  expect(sound.contexts).toMatchObject([{ state: 'closed' }])
})

test('people read that their microphone is missing, and are heard once it is there', async () => {
  sound.openMicrophone.mockRejectedValue(new Error('not found'))
  // Set before the session opens, so that its waiting between tries runs on the faked clock. Only
  // timeouts are faked.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await openSession()
  const { pushLocalEvent } = useClientStore.getState()
  await soon(() => expect(pushLocalEvent).toHaveBeenCalledOnce())
  await vi.advanceTimersByTimeAsync(12_000)
  // Twelve seconds without a microphone add no second message.
  expect(pushLocalEvent).toHaveBeenCalledOnce()
  sound.openMicrophone.mockResolvedValue()
  // Five more seconds are enough for another try, which now succeeds.
  await vi.advanceTimersByTimeAsync(5000)
  vi.useRealTimers()
  await soon(() => expect(open()).toHaveLength(1))
})

// @vitest-environment jsdom
import type { ConnectionState } from '@brondal/shared/connect/records.ts'
import { PackCatalogDownloadRequestSchema } from '@brondal/shared/pack-catalog/records.ts'
import type { SoundEventKey } from '@brondal/shared/sound-packs/event-keys.ts'
import type { ImportedSoundPack, PlayLocalSoundRequest } from '@brondal/shared/sound-packs/records.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { act } from 'react'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { removeSetting, writeSetting } from '../settings/settings.ts'
import { useClientStore } from '../store/client-store.ts'
import { connectBridge } from '../testing/bridge.ts'
import { draw, fire } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'
import { getSelectedSoundPackId, newestChoice } from './chosen-pack.ts'
import { createCues } from './cues.ts'
import { soundPackKind } from './extension-kind.tsx'
import { playInPage } from './play-in-page.ts'
import { playSound } from './play-sound.ts'
import { SoundSettings } from './SoundSettings.tsx'

const MINE: ImportedSoundPack = {
  id: 'imported-mine',
  name: 'Mine',
  source: 'imported',
  files: { 'user.joined': 'hello.mp3' },
}

beforeEach(() => {
  localStorage.clear()
  removeSetting('brondal.settings.audio.soundpack')
  vi.spyOn(console, 'warn').mockReturnValue()
})

/** A main process that has these packs, and plays what the pages ask for. */
function openPages(packs: ImportedSoundPack[] = []) {
  const { voiceState } = useClientStore.getInitialState()
  const played: string[] = []
  const answers: Record<string, (payload: never) => unknown> = {
    'soundPacks.list': () => packs,
    'voice.getState': () => useClientStore.getState().voiceState,
    'voice.playLocalSound': ({ packId, file }: PlayLocalSoundRequest) => played.push(`${packId}/${file}`),
    'soundPacks.import': () => {
      throw Object.assign(new Error('Import abgebrochen'), { key: 'soundpack.importCancelled' })
    },
  }
  const bridge = connectBridge((name, payload) => answers[name]?.(payload as never))
  resetStore({ activeConnectionId: 'shown' })
  return {
    ...bridge,
    played,
    deafen: () => useClientStore.setState({ voiceState: { ...voiceState, deafened: true } }),
    async hear(key: SoundEventKey) {
      played.length = 0
      playSound(key)
      await new Promise((resolve) => setTimeout(resolve))
      return played.join()
    },
  }
}

test.each<{ pack?: string; key: SoundEventKey; heard: string }>([
  { key: 'user.joined', heard: 'speech/user.joined.wav' },
  { pack: 'speech_female', key: 'whisper.received', heard: 'speech_female/chat_message_inbound.wav' },
  { pack: 'speech_male', key: 'message.received', heard: 'speech/message.received.wav' },
  { pack: 'speech_male', key: 'message.sent', heard: '' },
  { pack: 'imported-mine', key: 'user.joined', heard: 'imported-mine/hello.mp3' },
  { pack: 'mine', key: 'user.joined', heard: 'imported-mine/hello.mp3' },
  { pack: 'imported-mine', key: 'user.left', heard: '' },
  { pack: 'imported-gone', key: 'user.left', heard: 'speech/user.left.wav' },
])('with the pack $pack, "$key" sounds like "$heard"', async ({ pack, key, heard }) => {
  // Another window has imported it: this one has yet to hear of that.
  const { hear } = openPages([MINE])
  if (pack) writeSetting('brondal.settings.audio.soundpack', pack)
  expect(await hear(key)).toBe(heard)
  expect(getSelectedSoundPackId()).toBe(pack ?? 'speech')
})

test('whoever mutes the speakers hears nothing but that', async () => {
  const { hear, deafen } = openPages()
  deafen()
  expect(await hear('user.joined')).toBe('')
  expect(await hear('sound.muted')).toBe('speech/sound.muted.wav')
  writeSetting('brondal.settings.audio.soundpackVolume', 0)
  expect(await hear('sound.muted')).toBe('')
})

test('without a voice engine, people hear each thing once, and one beside the other', async () => {
  connectBridge(() => ({ data: new Uint8Array() }))
  const players: EventTarget[] = []
  class Player extends EventTarget {
    constructor() {
      super()
      players.push(this)
    }
    play = async () => {}
  }
  vi.stubGlobal('Audio', Player)
  Object.assign(URL, { createObjectURL: () => 'blob:', revokeObjectURL: () => {} })
  onTestFinished(() => void vi.unstubAllGlobals())
  const play = (file: string) => playInPage({ packId: 'speech', file }, { volume: 1, mayOverlap: false })
  await Promise.all(['joined.wav', 'joined.wav', 'poked.wav'].map(play))
  expect(players).toHaveLength(2)
  players[0]!.dispatchEvent(new Event('ended'))
  await Promise.all(['joined.wav', 'poked.wav'].map(play))
  expect(players).toHaveLength(3)
})

test('a pack of the catalogue can be had whatever its picture is, and though a voice of ours has its name', async () => {
  const { invoke } = openPages([MINE])
  useClientStore.setState({ importedSoundPacks: [MINE] })
  const entry = {
    catalogId: '7',
    type: 'soundpack',
    downloadUrl: 'https://packs.example',
    sizeBytes: 1,
  } as const
  expect(['Speech', ' mine'].map((name) => soundPackKind.isInstalled!({ ...entry, name }, []))).toEqual([
    false,
    true,
  ])
  await soundPackKind.download({ ...entry, name: 'Speech', imageUrl: 'speech.png' }).catch(() => {})
  const [, request] = invoke.mock.calls.find(([name]) => name === 'soundPacks.download')!
  expect(PackCatalogDownloadRequestSchema.safeParse(request).success).toBe(true)
})

test('only what happens to the shown tab is heard, and a look at another one is no news', async () => {
  const { played } = openPages()
  const cues = createCues(useClientStore.getState)
  const become = (connectionId: string, ...states: ConnectionState[]) => {
    for (const state of states) cues['connection.stateChanged']!({ connectionId, state })
  }
  become('other', 'connecting', 'connected')
  useClientStore.setState({ activeConnectionId: 'other' })
  become('other', 'connected')
  cues['connection.soundTriggered']!({ connectionId: 'shown', key: 'user.left' })
  await soon(() => expect(played).toEqual([]))

  cues['connection.soundTriggered']!({ connectionId: 'other', key: 'user.left' })
  become('other', 'reconnecting', 'connected', 'error', 'connecting', 'error')
  const files = ['user.left', 'connection.connected', 'connection.refused'].map((key) => `speech/${key}.wav`)
  await soon(() => expect(played).toEqual(files))
})

test.each([
  { there: { id: 'a', persisted: false }, here: { id: 'b' }, chosen: 'b' },
  { there: { id: 'a', persisted: true, updatedAt: 1 }, here: { id: 'b', updatedAt: 2 }, chosen: 'b' },
  { there: { id: 'a', persisted: true, updatedAt: 2 }, here: { id: 'b', updatedAt: 2 }, chosen: 'a' },
  { there: { id: 'a', persisted: true, updatedAt: 1 }, here: { id: 'gone', updatedAt: 2 }, chosen: 'a' },
  { there: { id: 'gone', persisted: true, updatedAt: 2 }, here: { id: 'b', updatedAt: 1 }, chosen: 'b' },
])('of the choices $there.id and $here.id, $chosen counts', ({ there, here, chosen }) => {
  expect(newestChoice(there, here, (id) => id !== 'gone').id).toBe(chosen)
})

test('the settings say why nothing is heard, but not that people have changed their mind', async () => {
  const { played, deafen } = openPages([MINE])
  writeSetting('brondal.settings.audio.soundpack', 'imported-gone')
  const page = await draw(<SoundSettings />)
  const button = (text: string) =>
    [...page.querySelectorAll('button')].find((each) => each.textContent!.startsWith(text))!
  const press = (text: string) => fire(button(text), new MouseEvent('click', { bubbles: true }))
  const error = () => page.querySelector('[role=alert]')?.textContent ?? ''
  const options = () => [...page.querySelectorAll('option')].map(({ textContent }) => textContent)
  expect(options().slice(3)).toEqual(['Mine ★', 'imported-gone (nicht geladen)'])

  await act(async () => writeSetting('brondal.settings.audio.soundpack', MINE.id))
  await press('TS3 / ZIP importieren')
  expect(error()).toBe('')
  await press('user.joined')
  expect(played).toEqual(['imported-mine/hello.mp3'])
  await press('user.left')
  expect(error()).toBe('„Mine“ hat dafür keinen Sound.')
  deafen()
  await press('user.joined')
  expect(error()).toBe('Deine Lautsprecher sind stumm.')
  expect(button('user.joined').nextElementSibling!.textContent).toBe(error())
})

// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest'
import { createEmptyWhisperList } from './lists.ts'
import { loadWhisperLists, migrateWhisperListTargets, saveWhisperLists } from './stored-lists.ts'

// The lists live in localStorage, so each test has to begin with it empty.
beforeEach(() => localStorage.clear())

test('targets that name nobody for sure have to be added again', () => {
  // Bob has only a client id, which is dropped. Eve's uid loses its spaces, the Lobby's '12'
  // becomes the number 12, and 0 is no positive id, so Nowhere has to be added again.
  const stored = [
    { id: 'u-5', label: 'Bob', clientId: 5 },
    { id: 'x', kind: 'client', label: 'Eve', uid: ' eve ', serverKey: 'uid:One' },
    { id: 'ch-12', label: 'Lobby', channelId: '12', serverKey: 'uid:One' },
    { id: 'ch-0', label: 'Nowhere', channelId: 0, serverKey: 'uid:One' },
  ]
  localStorage.setItem(
    'brondal.whisperLists',
    JSON.stringify([{ name: 'Friends', targetMode: 'x', targets: stored }]),
  )
  const [list] = loadWhisperLists()
  expect(list).toMatchObject({ name: 'Friends', targetMode: 'clients-channels', hotkey: '' })
  expect(list!.targets).toEqual([
    { id: 'u-5', kind: 'client', label: 'Bob', needsReadd: true },
    { id: 'x', kind: 'client', label: 'Eve', uid: 'eve', serverKey: 'uid:One' },
    { id: 'ch-12', kind: 'channel', label: 'Lobby', channelId: 12, serverKey: 'uid:One' },
    { id: 'ch-0', kind: 'channel', label: 'Nowhere', needsReadd: true },
  ])
  // The first call finds stored text that differs from the lists as read and writes them back. The
  // second finds the same text and has nothing to do.
  expect([migrateWhisperListTargets(), migrateWhisperListTargets()]).toEqual([true, false])
  saveWhisperLists([list!, createEmptyWhisperList('Second')])
  expect(loadWhisperLists().map(({ targets }) => targets.length)).toEqual([4, 0])
})

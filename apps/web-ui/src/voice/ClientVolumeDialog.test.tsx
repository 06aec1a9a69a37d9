// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest'
import { useClientStore } from '../store/client-store.ts'
import { drawDialogs } from '../testing/dialogs.tsx'
import { fire, type } from '../testing/draw.tsx'
import { resetStore } from '../testing/store.ts'

beforeEach(() => localStorage.clear())

// Both cases go through the same trial up to 200 and part only at the last click: "OK" leaves 200
// in the store, "Abbrechen" writes back the 50 it began with.
test.each([
  { press: 'OK', volume: 200 },
  { press: 'Abbrechen', volume: 50 },
])('a volume that people have tried is $volume after "$press"', async ({ press, volume }) => {
  // The nickname has 29 letters by code points, one more than fits, so the title keeps 26 whole
  // foxes.
  resetStore({
    clientAudio: { 5: { muted: true, volume: 50, latencyMs: 120 } },
    volumeDialogTarget: { clientId: 5, nickname: `${'🦊'.repeat(26)}abc`, uniqueId: 'uid-5' },
  })
  const page = await drawDialogs()
  const [slider, label] = [page.querySelector('input')!, page.querySelector('output')!]
  expect([page.querySelector('h1')!.textContent, label.textContent]).toEqual([
    `Lautstärke - ${'🦊'.repeat(26)}…`,
    '-10.0 dB',
  ])
  await type(slider, '150')
  const audio = () => useClientStore.getState().clientAudio[5]
  expect([label.textContent, audio()?.volume]).toEqual(['+10.0 dB', 200])
  const button = [...page.querySelectorAll('button')].find(({ textContent }) => textContent === press)!
  await fire(button, new MouseEvent('click', { bubbles: true }))
  // The entry began without a uid. It comes from the dialog's target with the volume, while mute
  // and latency stay as they were.
  expect([audio(), page.querySelector('dialog')]).toEqual([
    { muted: true, volume, latencyMs: 120, uid: 'uid-5' },
    null,
  ])
})

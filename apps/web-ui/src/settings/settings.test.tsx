// @vitest-environment jsdom
import { act } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { draw, fire } from '../testing/draw.tsx'
import { fields, flag, type Kind, list, number, oneOf, text, wholeNumber } from './kinds.ts'
import { readSetting, removeSetting, useSetting, writeSetting } from './settings.ts'

// The values that readSetting remembers live on between tests. They do no harm, because it
// compares the stored text before it uses one.
beforeEach(() => localStorage.clear())

/**
 * In the cases below, "no" is no boolean, so isShown falls back to true, while the unknown field
 * "later" passes through.
 */
const display = fields({ isShown: true, name: '' })
const names = list((entry) => (typeof entry === 'string' ? entry : undefined))

/** What reads as nothing counts as not stored. */
test.each<{ what: string; kind: Kind<unknown>; stored: string; read?: unknown }>([
  { what: 'a flag', kind: flag(false), stored: 'true', read: true },
  { what: 'a flag of earlier versions', kind: flag(false), stored: '1', read: true },
  { what: 'a flag that is neither', kind: flag(true), stored: 'yes', read: false },
  { what: 'a text', kind: text('x'), stored: ' a b ', read: ' a b ' },
  { what: 'a blank text', kind: text('x'), stored: ' ' },
  { what: 'a word', kind: oneOf(['dark', 'light'], 'dark'), stored: 'light', read: 'light' },
  { what: 'an unknown word', kind: oneOf(['dark', 'light'], 'dark'), stored: 'pink' },
  { what: 'a number', kind: number(1, { min: 0, max: 2 }), stored: '0.3', read: 0.3 },
  { what: 'a number out of bounds', kind: number(1, { min: 0, max: 2 }), stored: '-7', read: 0 },
  { what: 'part of a whole number', kind: wholeNumber(1, { min: 0, max: 9 }), stored: '2.5', read: 3 },
  { what: 'no number', kind: number(1, { min: 0, max: 2 }), stored: 'wide' },
  { what: 'a number of another kind', kind: number(1, { min: 0, max: 2 }), stored: '0x10' },
  {
    what: 'a record with fields of other versions',
    kind: display,
    stored: '{"isShown":"no","name":"a","later":[1]}',
    read: { isShown: true, name: 'a', later: [1] },
  },
  { what: 'a list for a record', kind: display, stored: '[]' },
  { what: 'half a record', kind: display, stored: '{"isShown":' },
  { what: 'a list with an odd entry', kind: names, stored: '["a",null,"b"]', read: ['a', 'b'] },
  { what: 'a record for a list', kind: names, stored: '{"0":"a"}' },
])('$what, stored as $stored, reads as $read', ({ kind, stored, read }) => {
  // A row without `read` expects undefined here, which is how a kind says that the default should
  // hold.
  expect(kind.read(stored)).toEqual(read)
  // Whatever could be read is read again.
  if (read !== undefined) expect(kind.read(kind.write(read))).toEqual(read)
})

// Counts the drawings rather than looking at the page: each one adds an entry, so a needless
// redraw would make the list longer.
test('a view shows a setting as any window has it, and is drawn for no other change', async () => {
  const drawn: boolean[] = []
  function LineMarkers() {
    drawn.push(useSetting('brd2.chat.display').showLineMarkers)
    return null
  }
  // Browsers send the storage event only to the other windows, so the test has to fire it by hand
  // after storing.
  function storeElsewhere(key: string, value: string) {
    localStorage.setItem(key, value)
    return fire(window, new StorageEvent('storage', { key }))
  }
  await draw(<LineMarkers />)
  await storeElsewhere('brondal.hotkeys', '{}')
  await storeElsewhere('brd2.chat.display', '{"showLineMarkers":true}')
  // The same text again gives the very same object from readSetting, so React sees no change and
  // draws nothing.
  await storeElsewhere('brd2.chat.display', '{"showLineMarkers":true}')
  // Takes the other way to a redraw: writeSetting fires the change event of this window, and no
  // storage event is involved.
  await act(async () => writeSetting('brd2.chat.display', { showEmoticons: true, showLineMarkers: false }))
  expect(drawn).toEqual([false, true, false])
})

// Follows one key through a refused write, a write from elsewhere and a removal, so the steps
// depend on their order.
test('what a full storage refuses holds until another window stores something', () => {
  writeSetting('brd2.chat.lastEmoji', '🎉')
  // Only setItem fails, as it does when the quota is used up. Reading goes on as usual.
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  expect(writeSetting('brd2.chat.lastEmoji', '🐢')).toBe(false)
  full.mockRestore()
  // The storage itself still holds 🎉, so this value can only come from memory.
  expect(readSetting('brd2.chat.lastEmoji')).toBe('🐢')
  // Stores past writeSetting, as another window would. The stored text is no longer the one that
  // was there at the refusal, and so it wins.
  localStorage.setItem('brd2.chat.lastEmoji', '🐇')
  expect(readSetting('brd2.chat.lastEmoji')).toBe('🐇')
  removeSetting('brd2.chat.lastEmoji')
  expect(readSetting('brd2.chat.lastEmoji')).toBe('😀')
})

// The name holds a dot, a star and an equals sign to show that these mean nothing in a key. Only a
// star at the end of a table line does, and the key needs to begin with what stands before it.
test('keys with a name of their own have the kind of their line', () => {
  const bob = { muted: true, volume: 30, latencyMs: 100 }
  writeSetting('brondal.settings.clientAudio.a.b*=', { bob })
  expect(readSetting('brondal.settings.clientAudio.a.b*=')).toEqual({ bob })
  // Another name under the same line has a value of its own, here still the default.
  expect(readSetting('brondal.settings.clientAudio.c')).toEqual({})
})

// The type check fails if one of the marked lines compiles after all. The misspelt key also throws
// when run, since no line of the table fits and there is no kind to take apart.
test('a wrong key or value does not compile', () => {
  // @ts-expect-error
  expect(() => readSetting('brondal.settings.chat.markdwon')).toThrow()
  // @ts-expect-error
  writeSetting('brondal.settings.chat.markdown', 'false')
})

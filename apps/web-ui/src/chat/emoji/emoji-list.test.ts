import { expect, test } from 'vitest'
import { emojiIn, findEmoji, withSkinTone } from './emoji-list.ts'

test.each([
  { locale: 'de', words: 'Katze HERZ', found: ['😻'] },
  { locale: 'en', words: 'pizza', found: ['🍕', '🍄‍🟫'] },
  // Nobody has named the emoji in Dutch.
  { locale: 'nl', words: 'slice pizza', found: ['🍕'] },
  { locale: 'en', words: 'no such thing', found: [] },
] as const)('"$words" finds $found in $locale', async ({ locale, words, found }) => {
  const emoji = findEmoji(await emojiIn(locale), words).map(({ text }) => text)
  expect(emoji).toEqual(found)
})

test('only emoji that come in skin tones take one', () => {
  expect(['👍', '✌️', '🧑‍🚀', '👨‍👩‍👧', '😀'].map((emoji) => withSkinTone(emoji, 5))).toEqual([
    '👍🏿',
    '✌🏿',
    '🧑🏿‍🚀',
    '👨‍👩‍👧',
    '😀',
  ])
})

import { expect, test } from 'vitest'
import { findEmoji, loadEmoji, withSkinTone } from './emoji-list.ts'

test('emoji are found by German and English words', async () => {
  const groups = await loadEmoji()
  const search = (words: string) => findEmoji(groups, words).map(({ text }) => text)
  expect(search('Katze HERZ')).toContain('😻')
  expect(search('pizza')).toEqual(['🍕', '🍄‍🟫'])
  expect(search('no such thing')).toEqual([])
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

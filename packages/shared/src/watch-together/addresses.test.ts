/*
 * Checks which addresses yield a YouTube video id.
 */
import { expect, test } from 'vitest'
import { parseYouTubeVideoId, watchAddress } from './addresses.ts'

/**
 * Eleven characters with a hyphen, an underscore, digits and both cases. The row that appends a 6
 * makes twelve, which must not be cut down to a match.
 */
const ID = 'a-B_c3d4e5F'

// Rows without an `id` expect undefined, as for the bare id in the last one.
test.each([
  { text: watchAddress(ID), id: ID },
  { text: ` https://WWW.YouTube.com/watch?list=x&v=${ID}&t=10 `, id: ID },
  { text: `http://m.youtube.com/watch?v=${ID}`, id: ID },
  { text: `https://youtu.be/${ID}?si=x`, id: ID },
  { text: `https://www.youtube-nocookie.com/embed/${ID}`, id: ID },
  { text: `https://youtube.com/shorts/${ID}/`, id: ID },
  { text: `https://youtube.com/watch?v=${ID}6` },
  { text: `https://youtube.com/watch/?v=${ID}` },
  { text: 'https://youtube.com/playlist?list=PL1' },
  { text: `https://youtube.com.example.org/watch?v=${ID}` },
  { text: 'https://example.org/film.mp4' },
  { text: ID },
])('"$text" leads to $id', ({ text, id }) => {
  expect(parseYouTubeVideoId(text)).toBe(id)
})

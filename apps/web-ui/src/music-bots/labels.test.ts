// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { formatBotTime, playlistTrackLabels, shortenStreamLabel } from './labels.ts'

// 3,723,999 ms lose their fraction and leave 3,723 s, which are 1 h, 2 min and 3 s. A time below
// zero reads as the beginning.
test('times read as on a clock', () => {
  expect([0, 65_000, 3_723_999, -5].map(formatBotTime)).toEqual(['0:00', '1:05', '1:02:03', '0:00'])
})

// The second case starts like a web address but cannot be parsed, so the general word stands in
// for a host.
test.each([
  { text: 'https://www.Example.org/a?b', shown: 'example.org' },
  { text: 'http://[', shown: 'Stream' },
  { text: 'via FFMPEG 7', shown: 'FFmpeg' },
  { text: '  ', shown: '' },
])('the source "$text" shows as "$shown"', ({ text, shown }) => {
  expect(shortenStreamLabel(text)).toBe(shown)
})

// Covers real titles, songs with nothing to go by, addresses in place of titles, and stations
// known by name. A host appears in the subtitle only if the song has a `url`: the bigFM case has
// just a title.
test.each([
  { song: { title: 'Für Elise', description: 'Beethoven' }, shown: ['Für Elise', 'Beethoven'] },
  { song: {}, shown: ['Stream', 'Live-Stream'] },
  {
    song: { title: 'https://stream.night-owls.example/mp3', url: 'https://stream.night-owls.example/mp3' },
    shown: ['Night Owls', 'Live-Stream · stream.night-owls.example'],
  },
  {
    song: { url: 'https://live.cdn/x', description: 'ffmpeg' },
    shown: ['live.cdn', 'FFmpeg Stream · live.cdn'],
  },
  { song: { title: 'streams.bigfm.de/x' }, shown: ['bigFM', 'Live-Stream'] },
  {
    song: { url: 'https://www.rautemusik.fm/Techno', description: 'https://x.example' },
    shown: ['RauteMusik Techno', 'Live-Stream · rautemusik.fm'],
  },
  { song: { url: 'http://eins-zwei.laut.fm/' }, shown: ['Eins Zwei', 'Live-Stream · eins-zwei.laut.fm'] },
])('the song $song shows as $shown', ({ song, shown }) => {
  // Blank fields fill up each case, which so names only what matters to it.
  const { title, subtitle } = playlistTrackLabels({ title: '', description: '', url: '', ...song })
  expect([title, subtitle]).toEqual(shown)
})

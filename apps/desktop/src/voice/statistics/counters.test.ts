/*
 * Feeds single log lines to the counters and compares what is then taken, leaving out zeros.
 * Taking also empties the counters, so the cases do not affect each other although they share
 * them.
 */
import { expect, test } from 'vitest'
import { noteNativeVoiceLine, takeVoiceStatsCounters } from './counters.ts'

// The third line fits two families, and the change of state decides, so no loss is counted. A
// suppressed number counts as it is, but at least as 1.
test.each([
  { line: 'Client 5 state changed from PLAYING to BUFFERING', counts: { underruns: 1 } },
  { line: 'Client 5 state changed from buffering to playing', counts: { recovered: 1 } },
  { line: 'Client 5 state changed from playing to stopped, packet seems to be missing', counts: {} },
  { line: 'Packet 7 seems to be missing. Resetting decoder', counts: { resync: 1 } },
  { line: 'Packet 7 seems to be missing', counts: { lost: 1 } },
  { line: 'Unordered packet ids. a: 7; b: 7', counts: {} },
  { line: 'Unordered packet ids. a: 7; b: 9', counts: { reorder: 1 } },
  { line: '[voice-tx] encode backlog, Dropping', counts: { txDefer: 1 } },
  { line: '[voice-tx] Dropped frames suppressed=7', counts: { txDrop: 7 } },
  { line: '[voice-tx] Write queue full suppressed=0', counts: { txDrop: 1 } },
  { line: 'Dropped frames', counts: {} },
])('a native line counts at most once: $line', ({ line, counts }) => {
  noteNativeVoiceLine(line)
  const taken = Object.entries(takeVoiceStatsCounters()).filter(([, count]) => count > 0)
  expect(Object.fromEntries(taken)).toEqual(counts)
})

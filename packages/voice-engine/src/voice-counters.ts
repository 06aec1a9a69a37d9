/** What the audio thread counts for the log of voice statistics, in the order of its lines. */
export const COUNTER_KEYS = [
  'underruns',
  'recovered',
  'bufStop',
  'lost',
  'resync',
  'late',
  'busy',
  'reorder',
  'txDefer',
  'txDrop',
] as const
export type VoiceCounters = Record<(typeof COUNTER_KEYS)[number], number>

import { COUNTER_KEYS, type VoiceCounters } from '@brondal/voice-engine/voice-counters.ts'

let counters = noCounts()

/** What our own audio thread has counted. */
export function countVoiceEvents(more: Partial<VoiceCounters>): void {
  for (const key of COUNTER_KEYS) counters[key] += more[key] ?? 0
}

/** Other native modules tell what happens to voices by the lines of their log. */
export function noteNativeVoiceLine(line: string): void {
  countVoiceEvents(readNativeVoiceLine(line))
}

/** All that has been counted since they were last taken. */
export function takeVoiceStatsCounters(): VoiceCounters {
  const taken = counters
  counters = noCounts()
  return taken
}

function noCounts(): VoiceCounters {
  return Object.fromEntries(COUNTER_KEYS.map((key) => [key, 0])) as VoiceCounters
}

const STATE_CHANGES: Record<string, keyof VoiceCounters> = {
  'playing to buffering': 'underruns',
  'buffering to playing': 'recovered',
  'buffering to stopped': 'bufStop',
}

/** The first family that a line belongs to decides. */
function readNativeVoiceLine(line: string): Partial<VoiceCounters> {
  if (line.includes('state changed from')) {
    const [, change = ''] = /state changed from (\w+ to \w+)/.exec(line) ?? []
    const counter = STATE_CHANGES[change.toLowerCase()]
    return counter ? { [counter]: 1 } : {}
  }
  if (line.includes('seems to be missing')) {
    return line.includes('Resetting decoder') ? { resync: 1 } : { lost: 1 }
  }
  if (line.includes('older than the current index')) return { late: 1 }
  if (line.includes('Decode worker busy')) return { busy: 1 }
  if (line.includes('Unordered packet ids')) {
    const [, first, second] = /a: (\d+)\b.*; b: (\d+)/.exec(line) ?? []
    return first === second ? {} : { reorder: 1 }
  }
  return line.includes('[voice-tx]') ? readTransmitLine(line) : {}
}

function readTransmitLine(line: string): Partial<VoiceCounters> {
  if (line.includes('encode backlog')) return { txDefer: 1 }
  if (!/Dropp|Write queue full/.test(line)) return {}
  const [, suppressed = 1] = /suppressed=(\d+)/.exec(line) ?? []
  return { txDrop: Math.max(1, Number(suppressed)) }
}

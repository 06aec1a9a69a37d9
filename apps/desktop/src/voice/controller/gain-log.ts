/*
 * Logs when a person's gain falls to a level that is hard or impossible to hear, and when it
 * recovers. Each note sorts the gain into a kind, and only a kind that differs from the logged one
 * makes a line. Bad news may be put off by a timer, while a recovery is logged at once.
 */
import { createAllowance } from '../../protocol/allowance.ts'
import { computeEffectiveVoiceGain, type Loudness } from './gains.ts'

const LOW_VOICE_GAIN = 0.05
const REPEAT_AFTER_MS = 10_000
const LOOK_AGAIN_AFTER_MS = 1000

type Kind = 'heard' | 'hardly heard' | 'unheard'
type Entry = {
  loudness: Loudness
  kind: Kind
  loggedKind: Kind
  loggedAt: number
  changes: number
  timer?: NodeJS.Timeout
}

/** Notes whom people cannot hear because of a setting, and when that is over. The last line always holds. */
export function createGainLog() {
  const entries = new Map<number, Entry>()
  const isRoomLeft = createAllowance(20, 2)

  function log(clientId: number, entry: Entry): void {
    clearTimeout(entry.timer)
    // Back at what the log says already, so the wait just ends. The changes stay counted for the
    // next line.
    if (entry.kind === entry.loggedKind) return
    if (entry.kind !== 'heard') {
      const waitMs = entry.loggedAt + REPEAT_AFTER_MS - performance.now()
      if (waitMs > 0 || !isRoomLeft()) {
        // Muted again 3 seconds after the last line, this waits 7 more. With no room left it looks
        // again after a second.
        entry.timer = setTimeout(log, Math.max(waitMs, LOOK_AGAIN_AFTER_MS), clientId, entry).unref()
        return
      }
    }
    const unlogged = entry.changes > 1 ? ` (+${entry.changes - 1} transition(s) not logged)` : ''
    console.info(gainLine(clientId, entry.loudness) + unlogged)
    Object.assign(entry, { loggedKind: entry.kind, loggedAt: performance.now(), changes: 0 })
  }

  return {
    note(clientId: number, loudness: Loudness): void {
      const entry = entries.get(clientId) ?? newEntry(loudness)
      entries.set(clientId, entry)
      const kind = kindOf(loudness)
      // Must compare before the new kind is stored below.
      if (kind !== entry.kind) entry.changes += 1
      Object.assign(entry, { kind, loudness })
      log(clientId, entry)
    },
    forget(clientId: number): void {
      // A timer left running would still log somebody who is gone.
      clearTimeout(entries.get(clientId)?.timer)
      entries.delete(clientId)
    },
  }
}

const newEntry = (loudness: Loudness): Entry => ({
  loudness,
  kind: 'heard',
  loggedKind: 'heard',
  loggedAt: -Infinity,
  changes: 0,
})

function kindOf(loudness: Loudness): Kind {
  const gain = computeEffectiveVoiceGain(loudness)
  // Exactly 0.05 is still heard; a volume of 4 percent with all else at 1 gives 0.04, which is
  // hardly heard.
  return gain === 0 ? 'unheard' : gain < LOW_VOICE_GAIN ? 'hardly heard' : 'heard'
}

function gainLine(clientId: number, loudness: Loudness): string {
  const { muted, volume, pluginGain, place, boost } = loudness
  const gain = shorten(computeEffectiveVoiceGain(loudness))
  const causes = `muted=${muted} local=${shorten(volume)}% plugin=${shorten(pluginGain)} spatial=${shorten(place.gain)} boost=${boost}`
  return `[native-voice] client ${clientId} gain ${gain} (${causes})`
}

const shorten = (value: number) => Number(value.toFixed(3))

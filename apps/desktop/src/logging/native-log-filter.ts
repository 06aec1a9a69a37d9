const LEVEL_WARN = 3
const AUDIO_CATEGORY = 1
const QUIET_CATEGORY = 6
const PLAYING_LINES_PER_CLIENT = 3
const STATE_LINE_REFILL_MS = 10 * 60_000

const VOICE_PATH = /\[voice-tx\]|\[voice-rx\]|\[voice\]\s+UDP/i

const AUDIO_NOISE = new RegExp(
  [
    'state changed from',
    'Starting stream fadeout',
    'Finished buffering',
    'Successfully replayed',
    'send a stop signal',
    'Cancel replay',
    'Audio stop packet',
    'Received audio packet which is older',
    'seems to be missing',
    'FEC decoding',
    'Allocated AudioRecorder',
    'Allocated new AudioRecorder',
    'Allocated FilePlayer',
    'Deleted FilePlayer',
    'Input sample rate changed',
    'Output channel count changed',
    'Audio gain apply clipped',
  ].join('|'),
  'i',
)

const AUDIO_NEWS = new RegExp(
  `\\b(?:${[
    'Opened',
    'Closed',
    'remapped',
    'Applying process config',
    'WASAPI',
    'DirectSound',
    'CoreAudio',
    'miniaudio',
    'failed',
    'error',
    'volume',
    'gain',
    'device',
    'capture for',
    'playback for',
    'backend',
    'hard audio',
    'soft-switch',
    'Output sample rate changed',
  ].join('|')})\\b|\\[voice(?:-tx|-rx)?\\]`,
  'i',
)

const MEMORY_NOISE = /Allocated|Deallocated|Finished buffering/i
const CLIENT_STATE = /\bClient (\d+) state changed from \w+ to (\w+)/

type StateAllowance = { playingLines: number; mayStop: boolean; since: number }

/** Decides which lines of the native modules are worth keeping: they report every packet and every client. */
export function createNativeLogFilter() {
  const allowances = new Map<string, StateAllowance>()

  /** Who speaks is told a few times for each client, each with its end. Answers undefined for any other line. */
  function allowClientStateLine(message: string, now = performance.now()): boolean | undefined {
    const [, client, state] = CLIENT_STATE.exec(message) ?? []
    if (!client || !state) return undefined
    const allowance = allowances.get(client) ?? { playingLines: 0, mayStop: false, since: now }
    allowances.set(client, allowance)

    if (state.toLowerCase() === 'stopped' && allowance.mayStop) {
      allowance.mayStop = false
      return true
    }
    if (state.toLowerCase() !== 'playing') return false
    if (allowance.playingLines === PLAYING_LINES_PER_CLIENT) {
      if (now - allowance.since < STATE_LINE_REFILL_MS) return false
      allowance.playingLines = 0
    }
    if (allowance.playingLines === 0) allowance.since = now
    allowance.playingLines += 1
    allowance.mayStop = true
    return true
  }

  return function shouldKeepNativeMessage(
    category: number,
    level: number,
    message: string,
    now?: number,
  ): boolean {
    if (VOICE_PATH.test(message)) return true
    if (category === AUDIO_CATEGORY) {
      const allowed = allowClientStateLine(message, now)
      if (allowed !== undefined) return allowed
      return !AUDIO_NOISE.test(message) && (level >= LEVEL_WARN || AUDIO_NEWS.test(message))
    }
    if (level >= LEVEL_WARN) return true
    return category !== QUIET_CATEGORY && level >= 2 && !MEMORY_NOISE.test(message)
  }
}

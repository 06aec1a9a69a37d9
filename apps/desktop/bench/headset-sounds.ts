/*
 * Plays beeps into a PulseAudio sink and notes when a source turns loud, each through a child
 * process that runs until its caller ends it. The two fit together: a beep of 100 ms leaves 900 ms
 * of silence, more than the 300 ms a listener asks for. All times are from performance.now(), so
 * those of two listeners can be subtracted.
 */
import { spawn } from 'node:child_process'

const RATE = 48_000
const FORMAT = ['--raw', `--rate=${RATE}`, '--channels=1', '--format=s16le', '--latency-msec=10']
const LOUD = 2000
const BEEP_MS = 100
const SILENT_BEFORE_MS = 300

/** A short beep each second on a sink of that sound server. */
export function beep(server: string, sink: string): () => void {
  // The tone fills the first 4,800 samples, and the rest stay zero.
  const second = new Int16Array(RATE)
  for (let at = 0; at < (RATE * BEEP_MS) / 1000; at += 1)
    second[at] = 9000 * Math.sin((2 * Math.PI * 440 * at) / RATE)
  const env = { ...process.env, PULSE_SERVER: server }
  const player = spawn('pacat', ['--playback', ...FORMAT, '--device', sink], {
    env,
    stdio: ['pipe', 'ignore', 'ignore'],
  })
  // It ends while it still gets something.
  player.stdin.on('error', () => {})
  // The next second is written when the last one has been taken, so nothing piles up. An error
  // ends the chain.
  const feed = () => player.stdin.write(new Uint8Array(second.buffer), (error) => error || feed())
  feed()
  return () => player.kill()
}

/** When it has become loud on a source, after a silence. */
export function listenForBeeps(server: string, source: string): { heardAt: number[]; close(): void } {
  const heardAt: number[] = []
  // Starting at zero keeps out a beep that is already under way.
  let silentSamples = 0
  const env = { ...process.env, PULSE_SERVER: server }
  const recorder = spawn('parec', [...FORMAT, '--device', source], {
    env,
    stdio: ['ignore', 'pipe', 'ignore'],
  })
  recorder.stdout.on('data', (bytes: Buffer) => {
    const now = performance.now()
    const samples = bytes.length >> 1
    for (let at = 0; at < samples; at += 1) {
      const isLoud = Math.abs(bytes.readInt16LE(2 * at)) > LOUD
      // Takes 14,400 quiet samples, so the zero crossings within a beep do not start a new one.
      // The time is counted back from the end of the piece: the first of 480 samples was 10 ms
      // earlier.
      if (isLoud && silentSamples > (RATE * SILENT_BEFORE_MS) / 1000)
        heardAt.push(now - ((samples - at) / RATE) * 1000)
      silentSamples = isLoud ? 0 : silentSamples + 1
    }
  })
  return { heardAt, close: () => recorder.kill() }
}

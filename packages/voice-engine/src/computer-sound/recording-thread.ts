import { parentPort } from 'node:worker_threads'
import { comeFirst } from '@brondal/threads/come-first.ts'
import { connectPort } from '@brondal/threads/port.ts'
import { BLOCK_FRAMES, CHANNELS, SAMPLE_RATE } from '../device.ts'
import { endRest } from '../devices/turns.ts'
import type { ComputerSoundNews, ComputerSoundThread } from './computer-sound.ts'
import { recordPrograms } from './programs.ts'

// Records what the computer plays. computer-sound.ts starts it, so that the voices' thread has nothing to do with it.

const SEND_EVERY_MS = 20
const BLOCK_MS = (1000 * BLOCK_FRAMES) / SAMPLE_RATE

const { tell: news } = connectPort<ComputerSoundNews>(parentPort!, {
  async end() {
    clearInterval(sending)
    await programs.close()
    // Nothing keeps the thread alive then.
    setImmediate(() => parentPort!.close())
  },
} satisfies ComputerSoundThread)
const programs = recordPrograms(begin)
let startedAt = 0
let blocks = 0
let sending: NodeJS.Timeout | undefined

function begin(isThere: boolean): void {
  if (startedAt > 0) return
  news.began(isThere)
  if (!isThere) return
  startedAt = performance.now()
  sending = setInterval(send, SEND_EVERY_MS)
}

/** Time goes on by the system's clock, whether or not anything plays, and on whichever devices. */
function send(): void {
  // Else a program that begins to play would be noticed late.
  endRest()
  const due = Math.floor((performance.now() - startedAt) / BLOCK_MS) - blocks
  if (due <= 0) return
  blocks += due
  const samples = new Float32Array(due * BLOCK_FRAMES * CHANNELS)
  for (let at = 0; at < samples.length; at += BLOCK_FRAMES * CHANNELS)
    programs.mix(samples.subarray(at, at + BLOCK_FRAMES * CHANNELS))
  news.heard(samples)
}

// Where the system refuses it, the voices' thread has said so.
comeFirst().catch(() => {})

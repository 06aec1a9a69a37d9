import { parentPort } from 'node:worker_threads'
import { comeFirst } from '@brondal/threads/come-first.ts'
import { connectPort } from '@brondal/threads/port.ts'
import { BLOCK_FRAMES, CHANNELS, SAMPLE_RATE } from '../device.ts'
import { endRest } from '../devices/turns.ts'
import type { ComputerSoundNews } from './computer-sound.ts'
import { recordPrograms } from './programs.ts'
import { type Reader, waitForReader } from './reader.ts'

// Records what the computer plays. computer-sound.ts starts it, and it ends with its reader. Neither the voices' thread
// nor the main one has anything to do with a sample.

const SEND_EVERY_MS = 20
const BLOCK_MS = (1000 * BLOCK_FRAMES) / SAMPLE_RATE

const { tell: news } = connectPort<ComputerSoundNews>(parentPort!)
const programs = recordPrograms(begin)
let hasBegun = false

async function begin(isThere: boolean): Promise<void> {
  if (hasBegun) return
  hasBegun = true
  const reader = isThere ? await waitForReader() : null
  news.began(reader?.address ?? null)
  if (reader) await sendTo(reader)
  // Else the sound server would go on recording for nobody, until the program ends.
  await programs.close()
  parentPort!.close()
}

/** Time goes on by the system's clock, whether or not anything plays, and on whichever devices. */
async function sendTo(reader: Reader): Promise<void> {
  const startedAt = performance.now()
  let blocks = 0
  const sending = setInterval(() => {
    // Else a program that begins to play would be noticed late.
    endRest()
    const due = Math.floor((performance.now() - startedAt) / BLOCK_MS) - blocks
    if (due <= 0) return
    blocks += due
    const samples = new Float32Array(due * BLOCK_FRAMES * CHANNELS)
    for (let at = 0; at < samples.length; at += BLOCK_FRAMES * CHANNELS)
      programs.mix(samples.subarray(at, at + BLOCK_FRAMES * CHANNELS))
    reader.send(samples)
  }, SEND_EVERY_MS)
  await reader.gone
  clearInterval(sending)
}

// Where the system refuses it, the voices' thread has said so.
comeFirst().catch(() => {})

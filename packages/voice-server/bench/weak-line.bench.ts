import { setTimeout as delay } from 'node:timers/promises'
import { MessageChannel } from 'node:worker_threads'
import { connectPort } from '@brondal/threads/port.ts'
import { SAMPLE_RATE } from '@brondal/voice-engine/device.ts'
import type { VoiceListener, VoiceSender } from '@brondal/voice-engine/messages.ts'
import { createJitterBuffer } from '@brondal/voice-engine/players/jitter-buffer.ts'
import { stretchedLength } from '@brondal/voice-engine/players/stretch.ts'
import { startVoiceServer } from '../src/server.ts'
import { connectTestClient } from '../src/testing/test-client.ts'
import { openWeakLine } from './weak-line.ts'

const FRAME_MS = 20
const BLOCK_MS = 10
const SAMPLES_PER_MS = SAMPLE_RATE / 1000
const SENTENCES = 15
const SENTENCE_FRAMES = 200
const PAUSE_FRAMES = 25
const WEATHER = { delayMs: 20, jitterMs: 20, lostShare: 0.05 }

/** A minute of speech to somebody whose Wi-Fi is weak, both ways. */
export default async function () {
  const server = await startVoiceServer()
  const line = await openWeakLine(server.port, WEATHER)
  const saidAt = new Map<number, number>()
  const ear = createEar((count) => performance.now() - saidAt.get(count)! - WEATHER.delayMs)
  await connectVoice(line.port, 'Bert', ear.hear)
  const mouth = await connectVoice(server.port, 'Ada', () => {})
  await delay(1000)

  const start = performance.now()
  const speech = new Uint8Array(160)
  for (let count = 0; count < SENTENCES * (SENTENCE_FRAMES + PAUSE_FRAMES); count += 1) {
    await delay(Math.max(0, start + count * FRAME_MS - performance.now()))
    const place = count % (SENTENCE_FRAMES + PAUSE_FRAMES)
    if (place > SENTENCE_FRAMES) continue
    saidAt.set(count, performance.now())
    const data = place === SENTENCE_FRAMES ? new Uint8Array() : speech
    mouth.tell.say({ codec: 4, count, data, audience: 'channel' })
  }
  await delay(1000)
  const { holes, delays } = ear.close()
  await server.close()

  return [
    {
      name: '5 % loss, 20 ms of jitter: holes above 20 ms in a minute',
      value: holes.length,
      unit: '',
      aim: 'at most 2',
    },
    { name: 'longest of them', value: Math.max(0, ...holes), unit: 'ms', aim: 'at most 40 ms' },
    {
      name: 'delay beyond the network',
      value: delays.reduce((sum, ms) => sum + ms, 0) / delays.length,
      unit: 'ms',
      aim: 'under 60 ms',
    },
  ]
}

async function connectVoice(port: number, nickname: string, heard: VoiceListener['heard']) {
  const { connection } = await connectTestClient(port, nickname)
  const { port1, port2 } = new MessageChannel()
  connection._voice_connection!.connect_audio(port2)
  const listener: VoiceListener = { heard, left() {}, set_speech_size() {} }
  return connectPort<VoiceSender>(port1, listener)
}

/** Takes frames as the speakers do, and notes how long each took to get here and what was missing. */
function createEar(delayOf: (count: number) => number) {
  const buffer = createJitterBuffer(() => {})
  const delays: number[] = []
  const holes: number[] = []
  let isPlaying = false
  let missing = 0
  let nextAt = performance.now()

  function play(): void {
    const now = performance.now()
    isPlaying ||= buffer.isReady(now)
    const frame = isPlaying ? buffer.take(now) : undefined
    if (frame === 'over') {
      isPlaying = false
      missing = 0
    } else if (typeof frame === 'string') missing += 1
    else if (frame) {
      if (missing > 1) holes.push(missing * FRAME_MS)
      missing = 0
      delays.push(delayOf(frame.count))
    }
  }
  const frameMs = () => stretchedLength(FRAME_MS * SAMPLES_PER_MS, buffer.excessMs()) / SAMPLES_PER_MS
  const playing = setInterval(() => {
    for (; nextAt <= performance.now(); nextAt += isPlaying ? frameMs() : BLOCK_MS) play()
  }, 2)

  return {
    hear: (frame: Parameters<VoiceListener['heard']>[0]) => buffer.put(frame, performance.now()),
    close() {
      clearInterval(playing)
      return { holes, delays }
    },
  }
}

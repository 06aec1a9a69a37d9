/*
 * Lets music bots play at once on a voice server in another process, and measures the server's
 * work for each bot and how punctually the frames come. The delays of a bare timer and of speech,
 * and the work of the idle server, are taken before the first bot exists. The idle work is
 * subtracted, and the other two are reported for comparison. Speech is measured again while the
 * bots still play, so web server and voice server close after that.
 */
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as delay } from 'node:timers/promises'
import { mp3Of } from '@brondal/voice-server/studio/testing/mp3.ts'
import { connectTestClient, newIdentity, type TestClient } from '@brondal/voice-server/testing/test-client.ts'
import { startServerProcess } from './server-process.ts'

const BOTS = 10
const SECONDS = 15
const FRAME_MS = 20
const PLAY = 1
const MUSIC_ROOM = 9

/** A server whose bots all play at once, to somebody who hears every one of them. */
export default async function () {
  const server = await startServerProcess()
  const enter = (nickname: string) => connectTestClient(server.port, nickname, { identity: newIdentity() })
  const [ada, bert, cara] = [await enter('Ada'), await enter('Bert'), await enter('Cara')]
  const idleTimer = await measureTimer()
  const speechAlone = await measureSpeech(bert, cara)
  const idleBefore = await server.workedMs()
  await delay(SECONDS * 1000)
  const idleMs = (await server.workedMs()) - idleBefore

  const web = await serveSong()
  await ada.ask('clientmove', { clid: ada.id, cid: MUSIC_ROOM })
  for (let number = 0; number < BOTS; number += 1) await addPlayingBot(ada, web.address)
  // The first seconds only warm up.
  await delay(5000)
  const arrivals = new Map<number, number[]>()
  // Kept by sender, since each bot has a rhythm of its own and mixed arrivals would say nothing.
  ada.connection.callback_voice_data = (_, clientId) => {
    const known = arrivals.get(clientId)
    if (known) known.push(performance.now())
    else arrivals.set(clientId, [performance.now()])
  }
  const before = await server.workedMs()
  await delay(SECONDS * 1000)
  // Both spans are equally long, so the idle work can be taken off directly. 3,000 ms left over
  // 15,000 ms for 10 bots are 2 % each.
  const workMs = (await server.workedMs()) - before - idleMs
  const delays = [...arrivals.values()].flatMap(delaysOf)
  const speechBeside = await measureSpeech(bert, cara)

  web.close()
  server.close()
  return [
    {
      name: `${BOTS} bots that play: work of the server for each`,
      value: (100 * workMs) / (SECONDS * 1000) / BOTS,
      unit: '% of a core',
      aim: 'under 2',
    },
    { name: 'delay of 99 in 100 frames', value: worstOf99(delays), unit: 'ms at most', aim: 'under 10' },
    { name: 'delay of speech beside them', value: speechBeside, unit: 'ms at most', aim: 'as without' },
    { name: 'the same without bots', value: speechAlone, unit: 'ms at most' },
    { name: 'delay of a timer with nothing else to do', value: idleTimer, unit: 'ms at most' },
  ]
}

async function serveSong() {
  // Five minutes, far longer than the measurements, so that no bot runs out of music in between.
  const song = mp3Of([{ hertz: 440, ms: 5 * 60_000 }])
  const web = createServer((_, response) => response.end(song)).listen(0, '127.0.0.1')
  await once(web, 'listening')
  return {
    address: `http://127.0.0.1:${(web.address() as AddressInfo).port}/song.mp3`,
    close() {
      // Closing a server does not end connections that are in use, and a bot may still be fetching
      // the song.
      web.closeAllConnections()
      web.close()
    },
  }
}

async function addPlayingBot(ada: TestClient, url: string): Promise<void> {
  await ada.ask('musicbotcreate', { cid: MUSIC_ROOM })
  const bots = (await ada.ask('clientlist')).filter(({ client_type }) => client_type === '4')
  // The new bot is taken to be the last in the list, as the song is below. Bots are therefore
  // added one after another.
  const { client_database_id: bot_id, client_playlist_id: playlist_id } = bots.at(-1)!
  await ada.ask('playlistsongadd', { playlist_id: playlist_id!, url, type: 'url' })
  const song_id = (await ada.ask('playlistsonglist', { playlist_id: playlist_id! })).at(-1)!.song_id!
  await ada.ask('playlistsongsetcurrent', { playlist_id: playlist_id!, song_id })
  await ada.ask('musicbotplayeraction', { bot_id: bot_id!, action: PLAY })
}

/** How much later each frame came than the most punctual one. */
function delaysOf(arrivals: number[]): number[] {
  // Arrivals at 1,003, 1,020 and 1,045 become 1,003, 1,000 and 1,005, and so delays of 3, 0 and 5
  // ms. A frame that never came makes all later ones count 20 ms more.
  const late = arrivals.map((at, count) => at - count * FRAME_MS)
  const punctual = Math.min(...late)
  return late.map((at) => at - punctual)
}

/** What the machine itself adds to everything else. */
async function measureTimer(): Promise<number> {
  const delays: number[] = []
  for (let count = 0; count < 250; count += 1) {
    const dueAt = performance.now() + FRAME_MS
    await delay(FRAME_MS)
    delays.push(performance.now() - dueAt)
  }
  return worstOf99(delays)
}

async function measureSpeech(speaker: TestClient, listener: TestClient): Promise<number> {
  const delays: number[] = []
  listener.connection.callback_voice_data = (data) => {
    // The first 8 bytes are the time of sending. Speaker and listener are in this process and
    // share its clock. The offset matters, as the data may lie inside a larger buffer.
    const saidAt = new DataView(data.buffer, data.byteOffset).getFloat64(0)
    delays.push(performance.now() - saidAt)
  }
  // 750 frames in 15 s, or somewhat longer, since each delay may end late.
  for (let count = 0; count < (SECONDS * 1000) / FRAME_MS; count += 1) {
    const frame = new DataView(new ArrayBuffer(100))
    frame.setFloat64(0, performance.now())
    speaker.connection.send_voice_data(new Uint8Array(frame.buffer), 4, false)
    await delay(FRAME_MS)
  }
  return worstOf99(delays)
}

/**
 * Of 250 values this is the one at index 247, so the worst two are passed over. Without values it
 * is NaN.
 */
const worstOf99 = (values: number[]) =>
  values.toSorted((a, b) => a - b)[Math.floor(0.99 * values.length)] ?? Number.NaN

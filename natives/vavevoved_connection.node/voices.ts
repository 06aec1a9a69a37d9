import type { MessagePort } from 'node:worker_threads'
import { createBudget } from '@brondal/shared/budget.ts'
import { connectPort } from '@brondal/threads/port.ts'
import type { Audience, HeardFrame, VoiceListener, VoiceSender } from '@brondal/voice-engine/messages.ts'
import { createFrameCount, readVoice, voiceFrame } from './frames.ts'
import { createHeardOnce } from './heard-once.ts'
import type { ServerNews } from './messages.ts'
import type { News } from './news.ts'

/** Two hundred people at once. What a server tells beyond that is no conversation, and only makes work. */
const MOST_FRAMES_PER_SECOND = 10_000
const HEARD_NEWS_EVERY_MS = 100
const MOST_HEARD_NEWS_PER_SECOND = 1000

type Server = {
  main: ServerNews
  news: News
  /** `isEnd` is for the frame that ends what is said. */
  send(frame: Buffer, isEnd: boolean): void
}

/** The voices of one server, which never wait for the main thread: they go to the audio thread, or to the pages. */
export function createVoices({ main, news, send }: Server) {
  const frames = createBudget(MOST_FRAMES_PER_SECOND, MOST_FRAMES_PER_SECOND)
  const isNews = createHeardNews()
  const count = createFrameCount()
  const once = createHeardOnce()
  let audio: { port: MessagePort; tell: VoiceListener } | null = null
  let speechSize = 1
  let pagesHear = false
  const sender: VoiceSender = {
    say: ({ audience, ...voice }) => send(voiceFrame(voice, audience), voice.data.length === 0),
  }

  return {
    heard(body: Buffer, isWhisper: boolean, road: HeardFrame['road']): void {
      const voice = frames.spend() ? readVoice(body) : undefined
      const order = voice && once.orderOf(voice)
      if (!order) return
      const { clientId, codec, data } = voice
      audio?.tell.heard({ ...voice, isWhisper, road })
      // Pages get no counts: what comes late would sound in the wrong place.
      if (pagesHear && order === 'next') main.voice(data, clientId, codec, isWhisper)
      // A frame without data only ends what was said.
      if (data.length > 0 && isNews(clientId)) news.add(() => main.voice_heard(clientId, isWhisper))
    },
    left(clientId: number, line: number): void {
      once.left(clientId)
      audio?.tell.left(clientId, line)
    },

    hear_voices(): void {
      pagesHear = true
    },
    connect_audio(port: MessagePort | null): void {
      // The audio thread closes the last port itself, once the end of what was being said has gone through it.
      audio = port && {
        port,
        // Frames that arrive together are passed on together.
        tell: connectPort<VoiceListener>(port, sender, queueMicrotask).tell,
      }
      port?.unref()
      if (speechSize < 1) audio?.tell.set_speech_size(speechSize)
      for (const { clientId, line } of news.unreadLeavings()) audio?.tell.left(clientId, line)
    },
    send_voice: (data: Uint8Array, codec: number, audience: Audience) =>
      send(voiceFrame({ codec, count: count(), data }, audience), data.length === 0),
    /** As a share of the usual one. */
    setSpeechSize(share: number): void {
      if (share === speechSize) return
      speechSize = share
      audio?.tell.set_speech_size(share)
    },
    close: () => audio?.port.close(),
  }
}

/** Answers whether it is news that somebody is heard, which it is at most ten times a second for each. */
function createHeardNews(): (clientId: number) => boolean {
  const all = createBudget(MOST_HEARD_NEWS_PER_SECOND, MOST_HEARD_NEWS_PER_SECOND)
  const toldAt = new Map<number, number>()
  return (clientId) => {
    const now = performance.now()
    if (now - (toldAt.get(clientId) ?? -Infinity) < HEARD_NEWS_EVERY_MS || !all.spend()) return false
    if (toldAt.size > MOST_HEARD_NEWS_PER_SECOND) toldAt.clear()
    toldAt.set(clientId, now)
    return true
  }
}

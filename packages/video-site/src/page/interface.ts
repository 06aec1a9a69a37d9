/// <reference types="youtube" />
import type { FilmNews, FilmOrder } from './messages.ts'

type Offered =
  | 'playVideo'
  | 'pauseVideo'
  | 'seekTo'
  | 'setPlaybackRate'
  | 'getCurrentTime'
  | 'getPlayerState'
  | 'getDuration'

/** What `/iframe_api` answers: the means of a page to command the film in its frame. It runs there, so it holds all that it uses. */
export function offerInterface() {
  const ASKS_EVERY_MS = 250

  class Player implements Pick<YT.Player, Offered | 'getIframe' | 'destroy'> {
    #frame: HTMLIFrameElement
    #news: FilmNews = { isReady: false, state: -1, time: 0, seconds: 0 }
    #heardAt = 0
    #events: YT.Events
    #ending = new AbortController()

    constructor(frame: HTMLElement | string, { events = {} }: YT.PlayerOptions = {}) {
      const element = typeof frame === 'string' ? document.getElementById(frame) : frame
      if (!(element instanceof HTMLIFrameElement)) throw new Error('Only a frame that shows a film will do.')
      this.#frame = element
      this.#events = events
      const { signal } = this.#ending
      addEventListener('message', (event) => this.#hear(event), { signal })
      // The film may come later than this page, or earlier.
      const asking = setInterval(() => this.#order({ do: 'listen' }), ASKS_EVERY_MS)
      signal.addEventListener('abort', () => clearInterval(asking))
    }

    #hear({ source, data }: MessageEvent<FilmNews>) {
      if (source !== this.#frame.contentWindow) return
      const before = this.#news
      this.#news = data
      this.#heardAt = performance.now()
      const target = this as unknown as YT.Player
      if (data.isReady && !before.isReady) this.#events.onReady?.({ target })
      if (data.state !== before.state) this.#events.onStateChange?.({ target, data: data.state })
    }

    #order(order: FilmOrder) {
      this.#frame.contentWindow?.postMessage(order, new URL(this.#frame.src).origin)
    }

    playVideo() {
      this.#order({ do: 'play' })
    }

    pauseVideo() {
      this.#order({ do: 'pause' })
    }

    seekTo(time: number) {
      this.#order({ do: 'seek', time })
    }

    setPlaybackRate(rate: number) {
      this.#order({ do: 'speed', rate })
    }

    getCurrentTime() {
      const { state, time } = this.#news
      return state === 1 ? time + (performance.now() - this.#heardAt) / 1000 : time
    }

    getPlayerState() {
      return this.#news.state
    }

    getDuration() {
      return this.#news.seconds
    }

    getIframe() {
      return this.#frame
    }

    destroy() {
      this.#ending.abort()
      this.#frame.remove()
    }
  }

  const PlayerState = { UNSTARTED: -1, ENDED: 0, PLAYING: 1, PAUSED: 2, BUFFERING: 3, CUED: 5 }
  const page = window as { YT?: object; onYouTubeIframeAPIReady?: () => void }
  page.YT = { Player, PlayerState }
  page.onYouTubeIframeAPIReady?.()
}

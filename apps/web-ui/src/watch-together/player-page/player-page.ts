import type { VideoSite } from '@brondal/shared/watch-together/addresses.ts'
import type {
  PlayerCommand,
  PlayerFailure,
  PlayerReport,
  PlayerState,
} from '@brondal/shared/watch-together/player-messages.ts'
import { loadYoutubeApi } from './youtube-api.ts'

// This runs in a page of its own, and takes orders from our windows alone. The site's scripts share it, so it holds
// nothing that they may not have.
const OUR_ORIGIN = location.origin.replace('//player.', '//desktop.')
const TELLS_EVERY_MS = 250

const STATES: Partial<Record<YT.PlayerState, PlayerState>> = {
  0: 'ended',
  1: 'playing',
  2: 'paused',
  3: 'buffering',
}
const FAILURES: Partial<Record<YT.PlayerError, PlayerFailure>> = { 2: 'gone', 100: 'gone' }

let ourWindow: MessagePort | undefined
/** Null until it is ready. */
let player: YT.Player | null = null
let latest = ''

addEventListener('message', ({ origin, ports: [port] }) => {
  if (origin !== OUR_ORIGIN || !port) return
  ourWindow = port
  port.onmessage = ({ data }: MessageEvent<PlayerCommand>) => obey(data)
})
setInterval(() => player && tell({ type: 'position', time: timeOf(player) }), TELLS_EVERY_MS)

const tell = (report: PlayerReport) => ourWindow?.postMessage(report)
const timeOf = (player: YT.Player) => player.getCurrentTime() || 0

function obey(command: PlayerCommand): void {
  if (command.type === 'load') void load(command.videoId)
  else if (command.type === 'seek') player?.seekTo(command.time, true)
  else if (command.type === 'speed') player?.setPlaybackRate(command.rate)
  else if (command.type === 'play') player?.playVideo()
  else player?.pauseVideo()
}

async function load(videoId: string): Promise<void> {
  latest = videoId
  player?.destroy()
  player = null
  try {
    const site: VideoSite = await (await fetch('/site.json')).json()
    const api = await loadYoutubeApi(site.script)
    // People choose faster than the site answers.
    if (latest === videoId) open(api, site.embed + videoId)
  } catch (error) {
    console.error(error)
    if (latest === videoId) tell({ type: 'failed', reason: 'unreachable' })
  }
}

function open(api: typeof YT, address: string): void {
  const frame = document.createElement('iframe')
  frame.allow = 'autoplay; encrypted-media; picture-in-picture'
  frame.src = `${address}?${new URLSearchParams({
    ...{ enablejsapi: '1', autoplay: '1', controls: '1', playsinline: '1', rel: '0' },
    origin: location.origin,
  })}`
  document.body.replaceChildren(frame)
  const isShown = () => frame.isConnected
  new api.Player(frame, {
    events: {
      onReady({ target }) {
        if (!isShown()) return
        player = target
        tell({ type: 'ready' })
      },
      onStateChange({ target, data }) {
        const state = STATES[data]
        if (state && isShown()) tell({ type: 'state', state, time: timeOf(target) })
      },
      onError({ data }) {
        if (isShown()) tell({ type: 'failed', reason: FAILURES[data] ?? 'refused' })
      },
    },
  })
}

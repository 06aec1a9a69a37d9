import type { PlayerCommand, PlayerReport } from '@brondal/shared/watch-together/player-messages.ts'

/** It stands beside our pages, under an origin of its own. */
const PLAYER_ORIGIN = window.location.origin.replace('//desktop.', '//player.')

/**
 * What the frame with the site's player needs: `<iframe {...PLAYER_FRAME} title={…} />`. Nothing in it reaches our
 * window, leads it elsewhere, opens another or takes the whole screen.
 */
export const PLAYER_FRAME = {
  src: `${PLAYER_ORIGIN}/`,
  sandbox: 'allow-scripts allow-same-origin',
  allow: 'autoplay; encrypted-media; picture-in-picture',
}

type PlayerConnection = { tell(command: PlayerCommand): void; close(): void }

/** Call it as soon as the frame is in its window, before it has loaded. What it is told until then waits for it. */
export function connectPlayer(
  frame: HTMLIFrameElement,
  hear: (report: PlayerReport) => void,
): PlayerConnection {
  const { port1: port, port2: ofPlayer } = new MessageChannel()
  port.onmessage = ({ data }: MessageEvent<PlayerReport>) => hear(data)
  const handOver = () => frame.contentWindow?.postMessage(null, PLAYER_ORIGIN, [ofPlayer])
  frame.addEventListener('load', handOver, { once: true })
  return {
    tell: (command) => port.postMessage(command),
    close() {
      frame.removeEventListener('load', handOver)
      port.close()
    },
  }
}

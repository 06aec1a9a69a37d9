/**
 * What our window and the frame with the site's player tell each other. The frame is at `brd-app://player/`, and our end
 * of it is `connectPlayer` in the pages.
 */
export type PlayerCommand =
  /** Takes the place of the video before it. It plays by itself as soon as it can. */
  | { type: 'load'; videoId: string }
  /** These count once the player is ready. */
  | { type: 'play' }
  | { type: 'pause' }
  | { type: 'seek'; time: number }
  /** 1 is as fast as the film was made. */
  | { type: 'speed'; rate: number }

/** Seconds into the video, at the moment when it is told. */
type PlayerPosition = { time: number }

export type PlayerState = 'playing' | 'paused' | 'buffering' | 'ended'

export type PlayerReport =
  | { type: 'ready' }
  /** Whoever has caused it: people in the player, or a command. */
  | ({ type: 'state'; state: PlayerState } & PlayerPosition)
  /** Four times a second, and more rarely while the window is hidden. */
  | ({ type: 'position' } & PlayerPosition)
  | { type: 'failed'; reason: PlayerFailure }

/**
 * `unreachable`: the site does not answer. `gone`: there is no such video. `refused`: the site does not play it here.
 *
 * Not every site that is away is heard of: who hears nothing for a while has to say so, and draw the frame anew.
 */
export type PlayerFailure = 'unreachable' | 'gone' | 'refused'

import type { BotInfo } from '@brondal/shared/records/music-bots.ts'

const State = { loading: 1, playing: 2, paused: 3 } as const

/** Nobody knows where it ends, and nobody can go back in it. */
export const isLive = ({ seekable, maxIndex }: BotInfo) => !seekable || maxIndex <= 0

export const isTurning = ({ playerState }: BotInfo) =>
  playerState === State.playing || playerState === State.loading

export const isPlaying = ({ playerState }: BotInfo) => playerState === State.playing

import type { BotInfo } from '@brondal/shared/music-bots/records.ts'

const State = { loading: 1, playing: 2 } as const

/** Whether the server has told what the bot plays. */
export const isRead = ({ botDatabaseId }: BotInfo) => botDatabaseId > 0

/** Nobody knows where it ends, and nobody can go back in it. */
export const isLive = (bot: BotInfo) => isRead(bot) && (!bot.seekable || bot.maxIndex <= 0)

export const isLoading = ({ playerState }: BotInfo) => playerState === State.loading
export const isPlaying = ({ playerState }: BotInfo) => playerState === State.playing
export const isTurning = (bot: BotInfo) => isLoading(bot) || isPlaying(bot)

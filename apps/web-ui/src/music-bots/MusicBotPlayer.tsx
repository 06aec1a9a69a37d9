import type { BotInfo } from '@brondal/shared/music-bots/records.ts'
import { useEffect, useState } from 'react'
import { useClientStore } from '../store/client-store.ts'
import { BotActions } from './BotActions.tsx'
import { BotPlaylist } from './BotPlaylist.tsx'
import './music-bot.css'
import { NowPlaying } from './NowPlaying.tsx'
import { PlayerControls } from './PlayerControls.tsx'
import { PlayerVolumes } from './PlayerVolumes.tsx'
import { isLive, isLoading, isPlaying } from './song.ts'

const REFRESH_EVERY_MS = 5_000
const REFRESH_SOON_MS = 1_000

/** What a music bot plays into its channel. Everybody who may works the same player. */
export function MusicBotPlayer({ bot }: { bot: BotInfo }) {
  useFreshBot(bot)
  return (
    <article className="music-bot">
      <BotActions bot={bot} />
      <div className="music-bot-body">
        <Player bot={bot} />
        <BotPlaylist bot={bot} />
      </div>
    </article>
  )
}

function Player({ bot: told }: { bot: BotInfo }) {
  const bot = useRunningBot(told)
  return (
    <div className="music-bot-player">
      <NowPlaying bot={bot} />
      <PlayerControls bot={bot} />
      <PlayerVolumes bot={bot} />
    </div>
  )
}

/** The song goes on between two answers of the server. */
function useRunningBot(told: BotInfo): BotInfo {
  const [passed, setPassed] = useState({ since: told, ms: 0 })
  useEffect(() => {
    if (!isPlaying(told)) return
    const toldAt = performance.now()
    const tick = () => setPassed({ since: told, ms: performance.now() - toldAt })
    const timer = setInterval(tick, 1_000)
    return () => clearInterval(timer)
  }, [told])
  if (passed.since !== told) return told
  const position = told.replayIndex + Math.round(passed.ms)
  return { ...told, replayIndex: isLive(told) ? position : Math.min(position, told.maxIndex) }
}

/** Not every server tells what others do with the player. Where a song begins or ends, the pages look sooner. */
function useFreshBot(bot: BotInfo) {
  const endsInMs = isPlaying(bot) && !isLive(bot) ? bot.maxIndex - bot.replayIndex : REFRESH_EVERY_MS
  const wantedMs = isLoading(bot) ? REFRESH_SOON_MS : endsInMs
  const everyMs = Math.max(REFRESH_SOON_MS, Math.min(REFRESH_EVERY_MS, wantedMs))
  useEffect(() => {
    const timer = setInterval(useClientStore.getState().refreshBot, everyMs)
    return () => clearInterval(timer)
  }, [everyMs])
}

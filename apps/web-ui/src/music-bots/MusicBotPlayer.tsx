import type { BotInfo } from '@brondal/shared/records/music-bots.ts'
import { useEffect } from 'react'
import { useClientStore } from '../store/client-store.ts'
import { BotActions } from './BotActions.tsx'
import { BotPlaylist } from './BotPlaylist.tsx'
import './music-bot.css'
import { NowPlaying } from './NowPlaying.tsx'
import { PlayerControls } from './PlayerControls.tsx'
import { PlayerVolumes } from './PlayerVolumes.tsx'

const REFRESH_EVERY_MS = 5_000
const LOADED_AFTER_MS = 1_000
const LOADING = 1

/** What a music bot plays into its channel. Everybody who may works the same player. */
export function MusicBotPlayer({ bot }: { bot: BotInfo }) {
  useFreshBot(bot)
  return (
    <article className="music-bot">
      <BotActions bot={bot} />
      <div className="music-bot-body">
        <div className="music-bot-player">
          <NowPlaying bot={bot} />
          <PlayerControls bot={bot} />
          <PlayerVolumes bot={bot} />
        </div>
        <BotPlaylist bot={bot} />
      </div>
    </article>
  )
}

/** Others work the player too, and songs end. Nobody tells the pages. */
function useFreshBot({ playerState }: BotInfo) {
  const everyMs = playerState === LOADING ? LOADED_AFTER_MS : REFRESH_EVERY_MS
  useEffect(() => {
    const timer = setInterval(useClientStore.getState().refreshBot, everyMs)
    return () => clearInterval(timer)
  }, [everyMs])
}

/*
 * Shows what the bot has on: the cover, the state, the time, the title with its source, and a bar
 * to seek with. Until the bot has been read, loading text and the bot's own status stand in for
 * the title and the state, and the time stays blank. The bar hands a chosen position to the
 * store's `seekBot`; everything else is only worked out from `bot`.
 */
import type { TextKey } from '@brondal/shared/i18n/translator.ts'
import type { BotInfo } from '@brondal/shared/music-bots/records.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore } from '../store/client-store.ts'
import { AppliedSlider } from './AppliedSlider.tsx'
import { Cover } from './Cover.tsx'
import { formatBotTime, shortenStreamLabel } from './labels.ts'
import { isLive, isPlaying, isRead, isTurning } from './song.ts'

/**
 * The index is the bot's `playerState`, so the order must stay: 2, for example, reads as playing.
 */
const STATES: { name: TextKey; className: string }[] = [
  { name: 'duradAro.state.sleeping', className: 'muted' },
  { name: 'duradAro.state.loading', className: 'muted' },
  { name: 'duradAro.state.playing', className: 'success' },
  { name: 'duradAro.state.paused', className: 'warn' },
  { name: 'duradAro.state.stopped', className: 'muted' },
]

export function NowPlaying({ bot }: { bot: BotInfo }) {
  const t = useT()
  // Undefined when the current track is not in the playlist; the lines below then use what the bot
  // itself tells.
  const song = bot.playlist.find(({ id }) => id === bot.currentTrackId)
  const untitled = t(isRead(bot) ? 'duradAro.noTrackLoaded' : 'common.loading')
  // Blank text counts as missing, hence `||` after each `trim`: first what the bot reports, then
  // the playlist's title, then a general phrase.
  const title = bot.currentTrack?.trim() || song?.title.trim() || untitled
  const source = song?.description.trim() || bot.currentTrackUrl?.trim() || bot.name
  // A number outside the table also gives undefined, and then `bot.status` is shown without a
  // colour class.
  const state = isRead(bot) ? STATES[bot.playerState] : undefined
  const now = formatBotTime(bot.replayIndex)
  // A live stream has no end to show. A song at 4,000 of 90,000 ms reads 0:04 / 1:30.
  const time = isLive(bot) ? t('duradAro.liveTime', { time: now }) : `${now} / ${formatBotTime(bot.maxIndex)}`
  return (
    <section className="now-playing" aria-label={t('duradAro.nowPlaying')}>
      <div className={isTurning(bot) ? 'turntable turning' : 'turntable'} aria-hidden="true">
        <div className="disc">
          <Cover url={bot.thumbnailUrl} icon="music" size={14} />
        </div>
        <div className="arm" />
      </div>
      <div className="now-playing-song">
        <p className="now-playing-state">
          {isPlaying(bot) && <span className="muted caption">{t('duradAro.nowPlaying')}</span>}
          <span className={state?.className}>{state ? t(state.name) : bot.status}</span>
          {isLive(bot) && isPlaying(bot) && <i className="live-dot" />}
          <time>{isRead(bot) && time}</time>
        </p>
        <h1 className="selectable" title={title}>
          {title}
        </h1>
        <p className="muted selectable" title={source}>
          {shortenStreamLabel(source)}
        </p>
        <Progress bot={bot} />
      </div>
    </section>
  )
}

/**
 * Places are milliseconds in steps of a whole second. The track is the slider's subject, so a
 * place chosen for one song is not shown for the next one. The value is capped at `maxIndex`, the
 * end of the slider.
 */
function Progress({ bot }: { bot: BotInfo }) {
  const t = useT()
  const { seekBot } = useClientStore.getState()
  if (isLive(bot)) return <div className="live-bar" />
  return (
    <AppliedSlider
      label={t('duradAro.seekAria')}
      subject={bot.currentTrackId}
      max={bot.maxIndex}
      step={1000}
      value={Math.min(bot.replayIndex, bot.maxIndex)}
      textOf={formatBotTime}
      onApply={seekBot}
    />
  )
}

/*
 * Shows a bot's playlist as a table whose rows can be selected, opened to play, or asked for a
 * menu. The selection lives here, whereas the current song comes from the bot and is marked apart
 * from it. Playing and removing go through store actions, so the list changes only when a new
 * `bot` comes in. While the bot has not been read, the empty table says that it is loading, and
 * not that there are no songs.
 */
import type { BotInfo, BotSong } from '@brondal/shared/music-bots/records.ts'
import { useMemo, useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { showPlaylistTrackContextMenu } from '../menus/small-menus.ts'
import { useClientStore } from '../store/client-store.ts'
import { type Column, Table } from '../table/Table.tsx'
import { copyText } from '../text-input/copy-text.ts'
import { Cover } from './Cover.tsx'
import { formatBotTime, playlistTrackLabels } from './labels.ts'
import { isRead, isTurning } from './song.ts'

/**
 * `place` counts from 1 and follows the order of the playlist; `song.id` is what identifies a row.
 */
type Row = { song: BotSong; place: number }

export function BotPlaylist({ bot }: { bot: BotInfo }) {
  const t = useT()
  const { playlist, currentTrackId } = bot
  const [selectedId, setSelectedId] = useState<number | null>(null)
  const { selectBotTrack } = useClientStore.getState()
  const rows = useMemo(() => playlist.map((song, index): Row => ({ song, place: index + 1 })), [playlist])
  const isKnown = isRead(bot)
  // Undefined unless the bot is turning, so no row then gets the equalizer, though the current
  // song keeps its `marked` class.
  const playingId = isTurning(bot) ? currentTrackId : undefined
  // Everything that the titles and cells read from outside their row has to be among the
  // dependencies, or the columns would keep showing an old count or an old playing song.
  const columns = useMemo(
    (): Column<Row>[] => [
      {
        id: 'place',
        title: '',
        width: '34px',
        isNumber: true,
        // The equalizer takes the number's place in the same narrow column, so nothing shifts when
        // the next song begins.
        cell: ({ song, place }) => (song.id === playingId ? <Equalizer /> : place),
      },
      { id: 'song', title: t('duradAro.playlist'), width: 'minmax(0, 1fr)', cell: drawSong },
      {
        id: 'length',
        title: isKnown ? t('duradAro.trackCount', { count: playlist.length }) : '',
        width: 'max(6em, 12%)',
        isNumber: true,
        // A song without a positive duration counts as live and shows that word in place of 0:00.
        cell: ({ song: { duration } }) => (duration > 0 ? formatBotTime(duration) : t('duradAro.live')),
      },
    ],
    [t, playingId, isKnown, playlist.length],
  )

  return (
    <section className="bot-playlist">
      <Table
        label={t('duradAro.playlist')}
        columns={columns}
        rows={rows}
        keyOf={({ song }) => song.id}
        note={isKnown ? <NoSongs botId={bot.id} /> : t('common.loading')}
        selected={selectedId}
        onSelect={({ song }) => setSelectedId(song.id)}
        onOpen={({ song }) => selectBotTrack(song.id)}
        onMenu={({ song }, x, y) => {
          // Selected first, so that people see which row the menu is about while it is open.
          setSelectedId(song.id)
          openSongMenu(song, { isCurrent: song.id === currentTrackId, x, y })
        }}
        rowClass={({ song }) => (song.id === currentTrackId ? 'marked' : undefined)}
      />
    </section>
  )
}

/**
 * Waits for the menu's choice, and then at most one of the comparisons holds; any other result
 * leaves everything as it was. The song is the one from the click, even if the playlist has
 * changed meanwhile.
 */
async function openSongMenu(song: BotSong, at: { isCurrent: boolean; x: number; y: number }) {
  const { selectBotTrack, removeBotSong } = useClientStore.getState()
  const choice = await showPlaylistTrackContextMenu(at.x, at.y, {
    isCurrent: at.isCurrent,
    hasUrl: song.url !== '',
  })
  if (choice === 'playlist.play') selectBotTrack(song.id)
  if (choice === 'playlist.copyUrl') copyText(song.url)
  if (choice === 'playlist.delete') removeBotSong(song.id)
}

/**
 * The tooltip has the full title and, below it, the address, or the subtitle for a song that has
 * none. It stands outside the component because it needs nothing but its row.
 */
function drawSong({ song }: Row) {
  const { title, subtitle } = playlistTrackLabels(song)
  return (
    <div className="bot-song" title={`${title}\n${song.url || subtitle}`}>
      <Cover url={song.thumbnailUrl} icon="play" size={16} />
      <span>{title}</span>
      <small className="muted">{subtitle}</small>
    </div>
  )
}

/**
 * Its button has no request of its own: it selects the same bot once more through the store.
 */
function NoSongs({ botId }: { botId: string }) {
  const t = useT()
  const { selectNode } = useClientStore.getState()
  return (
    <div className="no-songs">
      <SpriteIcon id="client-listview" />
      {t('duradAro.playlistEmpty')}
      <button type="button" onClick={() => selectNode(botId, 'bot')}>
        <SpriteIcon id="client-refresh" />
        {t('common.refresh')}
      </button>
    </div>
  )
}

const Equalizer = () => (
  <span className="equalizer" aria-hidden="true">
    <i />
    <i />
    <i />
  </span>
)

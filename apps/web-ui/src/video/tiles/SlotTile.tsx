import { useT } from '../../i18n/I18nProvider.tsx'
import { isScreen, slotLabel, type VideoSlot } from '../watching/broadcasts.ts'
import { useSlotTiles } from '../watching/slots.ts'
import { stopClient, watchClient } from '../watching/watch.ts'
import { TileVideo } from './TileVideo.tsx'

/** What somebody shares, or the offer to watch it. */
export function SlotTile({ slot }: { slot: VideoSlot }) {
  const t = useT()
  const tiles = useSlotTiles(slot)
  const isWatched = tiles.length > 0
  // The screen is the larger part of what people want to see.
  const shown = tiles.filter(({ stream }) => stream).sort((one) => (isScreen(one.broadcast) ? -1 : 1))[0]
  return (
    <figure className="slot-tile">
      {shown?.stream ? (
        <TileVideo stream={shown.stream} />
      ) : (
        <p className="muted">{isWatched && t('channelVideo.connecting')}</p>
      )}
      <figcaption>
        <span>{slotLabel(slot, t)}</span>
        <button type="button" onClick={() => (isWatched ? stopClient(slot) : watchClient(slot))}>
          {t(isWatched ? 'channelVideo.stop' : 'channelVideo.watch')}
        </button>
      </figcaption>
    </figure>
  )
}

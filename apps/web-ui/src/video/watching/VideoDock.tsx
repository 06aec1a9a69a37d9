import { useT } from '../../i18n/I18nProvider.tsx'
import { ErrorMessage } from '../../page/ErrorMessage.tsx'
import type { OwnBroadcast } from '../info-video-dock.ts'
import { useVideoWindow } from '../popout/video-window.ts'
import { OwnVideoTile } from '../tiles/OwnVideoTile.tsx'
import { SlotTile } from '../tiles/SlotTile.tsx'
import { TileGrid } from '../tiles/TileGrid.tsx'
import type { VideoSlot } from './broadcasts.ts'
import { useWatching } from './state.ts'
import { VideoChips } from './VideoChips.tsx'

/** All pictures of the channel in the info panel, the own ones first. Those of the others may have a window of their own. */
export function VideoDock({ slots, own }: { slots: VideoSlot[]; own: OwnBroadcast | null }) {
  const t = useT()
  const error = useWatching((state) => state.error)
  const areElsewhere = useVideoWindow((state) => state.hasPictures)
  const count = (areElsewhere ? 0 : slots.length) + Number(own !== null)
  return (
    <div className="video-dock">
      <TileGrid count={count}>
        {own && <OwnVideoTile own={own} />}
        {slots.map((slot) => (
          // They go on unseen, and are there at once when the other window closes.
          <SlotTile key={slot.clientId} slot={slot} isHidden={areElsewhere} />
        ))}
      </TileGrid>
      {areElsewhere && slots.length > 0 && (
        <div className="video-elsewhere">
          <p className="muted">{t('channelVideo.popoutActive')}</p>
          <VideoChips slots={slots} />
        </div>
      )}
      <ErrorMessage>{error}</ErrorMessage>
    </div>
  )
}

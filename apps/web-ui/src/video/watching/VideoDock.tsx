import type { OwnBroadcast } from '../info-video-dock.ts'
import { OwnVideoTile } from '../tiles/OwnVideoTile.tsx'
import { SlotTile } from '../tiles/SlotTile.tsx'
import type { VideoSlot } from './broadcasts.ts'
import { useWatching } from './state.ts'

/** All pictures of the channel in the info panel, the own ones first. */
export function VideoDock({ slots, own }: { slots: VideoSlot[]; own: OwnBroadcast | null }) {
  const error = useWatching((state) => state.error)
  return (
    <div className="video-dock">
      <div className={`video-dock-grid ${dockGridClass(slots.length + Number(own !== null))}`}>
        {own && <OwnVideoTile own={own} />}
        {slots.map((slot) => (
          <SlotTile key={slot.clientId} slot={slot} />
        ))}
      </div>
      {error && (
        <p className="error" role="alert">
          {error}
        </p>
      )}
    </div>
  )
}

/** How the grid places this many tiles. */
export const dockGridClass = (count: number): string => (count > 4 ? 'count-many' : `count-${count || 1}`)

import type { VideoSlot } from '../watching/broadcasts.ts'
import { useWatching } from '../watching/state.ts'
import { SlotTile } from './SlotTile.tsx'
import { TileGrid } from './TileGrid.tsx'

/** The pictures of the others, where a click makes one the large one. */
export function StageTiles({ slots }: { slots: VideoSlot[] }) {
  const hasSpotlight = useWatching((state) =>
    slots.some(({ clientId }) => clientId === state.spotlightClientId),
  )
  return (
    <TileGrid count={slots.length} hasSpotlight={hasSpotlight}>
      {slots.map((slot) => (
        <SlotTile key={slot.clientId} slot={slot} isOnStage />
      ))}
    </TileGrid>
  )
}

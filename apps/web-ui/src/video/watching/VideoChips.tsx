import type { VideoSlot } from './broadcasts.ts'
import { VideoChip } from './VideoChip.tsx'

/** Everybody who shares something, in a row. */
export const VideoChips = ({ slots }: { slots: VideoSlot[] }) => (
  <div className="video-chips">
    {slots.map((slot) => (
      <VideoChip key={slot.clientId} slot={slot} />
    ))}
  </div>
)

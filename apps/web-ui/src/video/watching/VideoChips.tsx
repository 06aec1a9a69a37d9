import type { ReactNode } from 'react'
import type { VideoSlot } from './broadcasts.ts'
import { VideoChip } from './VideoChip.tsx'

/** Everybody who shares something, in a row. */
export const VideoChips = ({ slots, children }: { slots: VideoSlot[]; children?: ReactNode }) => (
  <div className="video-chips">
    {slots.map((slot) => (
      <VideoChip key={slot.clientId} slot={slot} />
    ))}
    {children}
  </div>
)

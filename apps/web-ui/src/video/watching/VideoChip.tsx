import { useT } from '../../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../../icons/SpriteIcon.tsx'
import { slotKinds, slotLabel, type VideoSlot } from './broadcasts.ts'
import { useSlotTiles } from './slots.ts'
import { stopClient, watchClient } from './watch.ts'

/** Somebody who shares something, and whether it is watched. */
export function VideoChip({ slot }: { slot: VideoSlot }) {
  const t = useT()
  const isWatched = useSlotTiles(slot).length > 0
  return (
    <button
      type="button"
      className={isWatched ? 'video-chip watched' : 'video-chip'}
      // By the mouse it takes no keyboard from the chat.
      onMouseDown={(event) => event.preventDefault()}
      onClick={() => (isWatched ? stopClient(slot) : watchClient(slot))}
    >
      <SpriteIcon id={slot.screen ? 'client-share_screen' : 'client-video_muted'} size={14} />
      <span>{[slotLabel(slot, t), slotKinds(slot, t)].filter(Boolean).join(' · ')}</span>
      <b>{t(isWatched ? 'channelVideo.stop' : 'channelVideo.watch')}</b>
    </button>
  )
}

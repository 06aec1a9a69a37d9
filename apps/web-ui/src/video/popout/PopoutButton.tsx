import { useT } from '../../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../../icons/SpriteIcon.tsx'
import { useVideoSlots } from '../watching/slots.ts'
import { openVideoWindow } from './video-window.ts'

/** Takes the pictures of the others into a window of their own, or brings that forward. */
export function PopoutButton() {
  const t = useT()
  if (useVideoSlots().length === 0) return null
  const title = t('channelVideo.popout')
  return (
    <button
      type="button"
      className="quiet"
      title={title}
      aria-label={title}
      // By the mouse it takes no keyboard from the chat.
      onMouseDown={(event) => event.preventDefault()}
      onClick={openVideoWindow}
    >
      <SpriteIcon id="client-channel_popout" />
    </button>
  )
}

/*
 * Draws the video stage into a second browser window through a portal, so it shares the state of
 * this page. The outer component obtains the window and its root element; `Cinema` is mounted only
 * once that root exists. From then on it follows the window's size, handles Escape there and
 * reports through `hasPictures` when the pictures can move over.
 */
import { CHANNEL_VIDEO_POPOUT_FRAME } from '@brondal/shared/video/popout-frames.ts'
import { useEffect } from 'react'
import { createPortal } from 'react-dom'
import { useEscape } from '../../dialogs/escape.ts'
import { useT } from '../../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../../icons/SpriteIcon.tsx'
import { ErrorMessage } from '../../page/ErrorMessage.tsx'
import { StageTiles } from '../tiles/StageTiles.tsx'
import type { VideoSlot } from '../watching/broadcasts.ts'
import { useWatching } from '../watching/state.ts'
import { usePortalWindow } from './use-portal-window.ts'
import { closeVideoWindow, followVideoWindow, toggleMaximized, useVideoWindow } from './video-window.ts'
import './video-window.css'

/** The pictures of the others in a window of their own, until people close it. */
export function VideoWindow({ slots, isSharing }: { slots: VideoSlot[]; isSharing: boolean }) {
  const t = useT()
  // The window is wanted for as long as this component is mounted: unmounting closes it. Being
  // closed by people, or failing to open, resets the store through `closeVideoWindow`.
  const root = usePortalWindow(
    CHANNEL_VIDEO_POPOUT_FRAME,
    true,
    closeVideoWindow,
    t('channelVideo.windowTitle'),
  )
  return (
    root &&
    createPortal(<Cinema slots={slots} isSharing={isSharing} view={root.ownerDocument.defaultView!} />, root)
  )
}

function Cinema({ slots, isSharing, view }: { slots: VideoSlot[]; isSharing: boolean; view: Window }) {
  const t = useT()
  const error = useWatching((state) => state.error)
  const isLarge = useVideoWindow((state) => state.isMaximized || state.isFullscreen)
  // `every` is true for an empty list as well, so watching nobody counts as showing none.
  const showsNone = useWatching((state) => state.watched.every(({ stream }) => stream === null))
  const takeOver = () => useVideoWindow.setState({ hasPictures: true })
  useEffect(followVideoWindow, [])
  useEffect(() => {
    // Without a stream no video will ever report loaded data, so the window takes over at once
    // instead of waiting for it.
    if (showsNone) takeOver()
  }, [showsNone])
  // Keys pressed there reach that window's own `view`, not the `window` of this page.
  useEscape(() => useWatching.setState({ spotlightClientId: null }), view)
  // `loadeddata` does not bubble, so `main` listens in the capture phase to hear of it from any
  // video inside.
  return (
    <main className="video-window" onLoadedDataCapture={takeOver}>
      {slots.length > 0 ? (
        <StageTiles slots={slots} />
      ) : (
        <div className="notice">
          <SpriteIcon id="client-video_muted" size={36} />
          {isSharing
            ? `${t('screenShare.activeBroadcasts')}: ${t('channelVideo.you')}`
            : t('video.nobodyShares')}
        </div>
      )}
      <ErrorMessage>{error}</ErrorMessage>
      <button type="button" className="quiet" onClick={toggleMaximized}>
        {t(isLarge ? 'channelVideo.restore' : 'channelVideo.maximize')}
      </button>
    </main>
  )
}

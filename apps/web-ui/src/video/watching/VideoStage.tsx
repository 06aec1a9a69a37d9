import { useEscape } from '../../dialogs/escape.ts'
import { useT } from '../../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../../icons/SpriteIcon.tsx'
import { ErrorMessage } from '../../page/ErrorMessage.tsx'
import { PopoutButton } from '../popout/PopoutButton.tsx'
import { useVideoWindow } from '../popout/video-window.ts'
import { StageTiles } from '../tiles/StageTiles.tsx'
import { broadcastKey, slotBroadcasts, type VideoSlot } from './broadcasts.ts'
import { useWatching } from './state.ts'
import { VideoChips } from './VideoChips.tsx'

/** The pictures that people watch, above the channel tree. It folds away to the row of those who share something. */
export function VideoStage({ slots }: { slots: VideoSlot[] }) {
  const t = useT()
  const watched = useWatching((state) => state.watched)
  const isExpanded = useWatching((state) => state.isExpanded)
  const error = useWatching((state) => state.error)
  const areElsewhere = useVideoWindow((state) => state.hasPictures)
  useEscape(() => useWatching.setState({ spotlightClientId: null }))

  const keys = new Set(watched.map(({ key }) => key))
  const shown = slots.filter((slot) =>
    slotBroadcasts(slot).some((broadcast) => keys.has(broadcastKey(broadcast))),
  )
  return (
    <section className="video-stage" aria-label={t('channelVideo.windowTitle')}>
      <header>
        <VideoChips slots={slots} />
        {!areElsewhere && (isExpanded || watched.length > 0) && <ExpandButton isExpanded={isExpanded} />}
        <PopoutButton />
      </header>
      {isExpanded && (
        <div className={`video-stage-body ${shown.length === 1 ? 'single' : ''}`} hidden={areElsewhere}>
          {shown.length > 0 ? (
            <StageTiles slots={shown} />
          ) : (
            <div className="notice">
              <SpriteIcon id="client-player_off" size={36} />
              {t('channelVideo.emptyHint')}
            </div>
          )}
        </div>
      )}
      <ErrorMessage>{error}</ErrorMessage>
    </section>
  )
}

function ExpandButton({ isExpanded }: { isExpanded: boolean }) {
  const t = useT()
  const title = t(isExpanded ? 'channelVideo.collapsePreview' : 'channelVideo.expandPreview')
  return (
    <button
      type="button"
      className="quiet"
      title={title}
      aria-label={title}
      aria-expanded={isExpanded}
      onMouseDown={(event) => event.preventDefault()}
      onClick={() => useWatching.setState({ isExpanded: !isExpanded })}
    >
      <SpriteIcon id={isExpanded ? 'client-channel_collapse_all' : 'client-channel_expand_all'} />
    </button>
  )
}

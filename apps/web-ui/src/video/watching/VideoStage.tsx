import { useEscape } from '../../dialogs/escape.ts'
import { useT } from '../../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../../icons/SpriteIcon.tsx'
import { SlotTile } from '../tiles/SlotTile.tsx'
import { broadcastKey, slotBroadcasts, type VideoSlot } from './broadcasts.ts'
import { useWatching } from './state.ts'
import { VideoChip } from './VideoChip.tsx'

/** The pictures that people watch, above the channel tree. It folds away to the row of those who share something. */
export function VideoStage({ slots }: { slots: VideoSlot[] }) {
  const t = useT()
  const { watched, isExpanded, spotlightClientId, error } = useWatching()
  useEscape(() => useWatching.setState({ spotlightClientId: null }))

  const keys = new Set(watched.map(({ key }) => key))
  const isSpotlit = ({ clientId }: VideoSlot) => clientId === spotlightClientId
  const shown = slots
    .filter((slot) => slotBroadcasts(slot).some((broadcast) => keys.has(broadcastKey(broadcast))))
    .sort((one, other) => Number(isSpotlit(other)) - Number(isSpotlit(one)))
  return (
    <section className="video-stage" aria-label={t('channelVideo.windowTitle')}>
      <div className="video-chips">
        {slots.map((slot) => (
          <VideoChip key={slot.clientId} slot={slot} />
        ))}
        {(isExpanded || watched.length > 0) && <ExpandButton isExpanded={isExpanded} />}
      </div>
      {isExpanded && (
        <div className="video-stage-body" data-count={Math.min(shown.length, 5)}>
          {shown.map((slot) => (
            <SlotTile key={slot.clientId} slot={slot} />
          ))}
          {shown.length === 0 && (
            <div className="notice">
              <SpriteIcon id="client-player_off" size={36} />
              {t('channelVideo.emptyHint')}
            </div>
          )}
        </div>
      )}
      {error && (
        <p className="error" role="alert">
          {error}
        </p>
      )}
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
      onClick={() => useWatching.setState({ isExpanded: !isExpanded })}
    >
      <SpriteIcon id={isExpanded ? 'client-channel_collapse_all' : 'client-channel_expand_all'} />
    </button>
  )
}

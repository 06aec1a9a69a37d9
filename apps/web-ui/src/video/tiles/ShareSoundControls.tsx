import { useT } from '../../i18n/I18nProvider.tsx'
import { useWatching, type WatchTile } from '../watching/state.ts'
import { TileButton } from './Tile.tsx'

/** How loud people hear a shared screen. There are none for one without sound. */
export function ShareSoundControls({ tile: { uniqueId, stream } }: { tile: WatchTile }) {
  const t = useT()
  const isMuted = useWatching((state) => state.audioMuted[uniqueId] ?? false)
  const percent = useWatching((state) => Math.round((state.shareVolumes[uniqueId] ?? 1) * 100))
  if (!stream?.getAudioTracks().length) return null

  const volume = t('channelVideo.shareVolume', { percent })
  return (
    <>
      <TileButton
        icon={isMuted ? 'client-output_muted' : 'client-volume'}
        title={t(isMuted ? 'channelVideo.unmuteShareAudio' : 'channelVideo.muteShareAudio')}
        isOn={!isMuted}
        onClick={() =>
          useWatching.setState(({ audioMuted }) => ({ audioMuted: { ...audioMuted, [uniqueId]: !isMuted } }))
        }
      />
      <input
        type="range"
        min={0}
        max={100}
        value={percent}
        disabled={isMuted}
        title={volume}
        aria-label={volume}
        onChange={({ target }) =>
          useWatching.setState(({ shareVolumes }) => ({
            shareVolumes: { ...shareVolumes, [uniqueId]: target.valueAsNumber / 100 },
          }))
        }
      />
    </>
  )
}

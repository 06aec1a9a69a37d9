import { useT } from '../../i18n/I18nProvider.tsx'
import type { OwnBroadcast } from '../info-video-dock.ts'
import { TileVideo } from './TileVideo.tsx'

/** What people share themselves. */
export function OwnVideoTile({ own }: { own: OwnBroadcast }) {
  const t = useT()
  const stream = own.screenStream ?? own.cameraStream
  return (
    <figure className="slot-tile">
      {stream && <TileVideo stream={stream} />}
      <figcaption>
        <span>{t('channelVideo.you')}</span>
      </figcaption>
    </figure>
  )
}

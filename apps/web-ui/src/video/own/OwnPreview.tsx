/*
 * Draws the own screen and camera with their buttons, all from the one object handed in, and keeps
 * no state itself. A stream that is null takes both its picture and its buttons away. While the
 * screen is being switched, its three buttons are disabled, so no second change or stop can be
 * clicked in between; those of the camera stay usable. The number of viewers appears from the
 * first one on, with their nicknames as its tooltip. Clicks go straight to the callbacks of that
 * object, and the drawing follows once a new one is handed in.
 */
import { useT } from '../../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../../icons/SpriteIcon.tsx'
import type { OwnBroadcast } from '../info-video-dock.ts'
import { TileVideo } from '../tiles/TileVideo.tsx'
import { CameraVideo } from './CameraVideo.tsx'

/** Own broadcasts with all that can be done to them, in a row that covers nothing. */
export function OwnPreview({ own }: { own: OwnBroadcast }) {
  const t = useT()
  // The callbacks stay on the object and go to onClick as they are. React calls them with the
  // click event and without `this`, so whoever supplies them must not rely on `this`.
  const { screenStream, cameraStream, isSwitchingScreen, isScreenAudioLive, viewers } = own
  return (
    <section
      className="own-preview"
      aria-label={t('screenShare.activeBroadcasts')}
      // By the mouse it takes no keyboard from the chat.
      onMouseDown={(event) => event.preventDefault()}
    >
      <header>
        <h2>{t('screenShare.activeBroadcasts')}</h2>
        {viewers.length > 0 && (
          <span title={viewers.map(({ nickname }) => nickname).join(', ')}>
            <SpriteIcon id="client-subscribe_to_channel" /> {viewers.length}
          </span>
        )}
      </header>
      <div className="pictures">
        {screenStream && <TileVideo stream={screenStream} />}
        {cameraStream && <CameraVideo stream={cameraStream} />}
      </div>
      <footer>
        {screenStream && (
          <>
            <button
              type="button"
              title={t('screenShare.switchScreen')}
              disabled={isSwitchingScreen}
              onClick={own.changeScreen}
            >
              {t(isSwitchingScreen ? 'screenShare.switching' : 'screenShare.changeSource')}
            </button>
            <button
              type="button"
              title={t(isScreenAudioLive ? 'screenShare.audioDisable' : 'screenShare.audioEnable')}
              aria-pressed={isScreenAudioLive}
              disabled={isSwitchingScreen}
              onClick={own.toggleScreenAudio}
            >
              {t(isScreenAudioLive ? 'screenShare.audioOn' : 'screenShare.audioOff')}
            </button>
            <button
              type="button"
              title={t('screenShare.stopScreen')}
              disabled={isSwitchingScreen}
              onClick={own.stopScreen}
            >
              {t('screenShare.screenLabel')} ×
            </button>
          </>
        )}
        {cameraStream && (
          <>
            <button type="button" title={t('screenShare.chooseCamera')} onClick={own.changeCamera}>
              {t('screenShare.changeSource')}
            </button>
            <button type="button" title={t('screenShare.stopCamera')} onClick={own.stopCamera}>
              {t('screenShare.cameraLabel')} ×
            </button>
          </>
        )}
      </footer>
    </section>
  )
}

import { useT } from '../../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../../icons/SpriteIcon.tsx'
import type { OwnBroadcast } from '../info-video-dock.ts'
import { CameraVideo } from '../own/CameraVideo.tsx'
import { Tile, TileButton } from './Tile.tsx'
import { TileVideo } from './TileVideo.tsx'

/** What people share themselves, with who watches it. */
export function OwnVideoTile({ own }: { own: OwnBroadcast }) {
  const t = useT()
  const { screenStream, cameraStream, isSwitchingScreen, isScreenAudioLive, viewers } = own
  const kinds = [screenStream && t('channelVideo.screen'), cameraStream && t('channelVideo.camera')]
  return (
    <Tile
      name={t('channelVideo.you')}
      className="own"
      isShowing
      details={
        <>
          <small>{kinds.filter(Boolean).join(' + ')}</small>
          {viewers.length > 0 && (
            <small title={viewers.map(({ nickname }) => nickname).join(', ')}>
              <SpriteIcon id="client-subscribe_to_channel" size={14} /> {viewers.length}
            </small>
          )}
        </>
      }
      picture={
        <>
          {screenStream && <TileVideo stream={screenStream} />}
          {cameraStream && <CameraVideo stream={cameraStream} className={screenStream ? 'inset' : ''} />}
        </>
      }
      controls={
        <>
          {screenStream && (
            <div className="tile-control-group">
              <TileButton
                title={t('screenShare.switchScreen')}
                disabled={isSwitchingScreen}
                onClick={own.changeScreen}
              >
                {t(isSwitchingScreen ? 'screenShare.switching' : 'screenShare.changeSource')}
              </TileButton>
              <TileButton
                title={t(isScreenAudioLive ? 'screenShare.audioDisable' : 'screenShare.audioEnable')}
                isOn={isScreenAudioLive}
                disabled={isSwitchingScreen}
                onClick={own.toggleScreenAudio}
              >
                {t(isScreenAudioLive ? 'screenShare.audioOn' : 'screenShare.audioOff')}
              </TileButton>
              <TileButton
                title={t('screenShare.stopScreen')}
                disabled={isSwitchingScreen}
                onClick={own.stopScreen}
              >
                {t('screenShare.screenLabel')} ×
              </TileButton>
            </div>
          )}
          {cameraStream && (
            <div className="tile-control-group">
              <TileButton title={t('screenShare.chooseCamera')} onClick={own.changeCamera}>
                {t('screenShare.changeSource')}
              </TileButton>
              <TileButton title={t('screenShare.stopCamera')} onClick={own.stopCamera}>
                {t('screenShare.cameraLabel')} ×
              </TileButton>
            </div>
          )}
        </>
      }
    />
  )
}

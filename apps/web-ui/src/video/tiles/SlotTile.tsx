import { useT } from '../../i18n/I18nProvider.tsx'
import { pokeAvatarTone, pokeInitials } from '../../pokes/look.ts'
import { isScreen, slotKinds, slotLabel, type VideoSlot } from '../watching/broadcasts.ts'
import { useSlotTiles } from '../watching/slots.ts'
import { useWatching } from '../watching/state.ts'
import { stopClient, watchClient } from '../watching/watch.ts'
import { ShareSoundControls } from './ShareSoundControls.tsx'
import { useSilence } from './silence.ts'
import { Tile, TileButton } from './Tile.tsx'
import { TileVideo } from './TileVideo.tsx'

/** What somebody shares, or the offer to watch it. On a stage, one picture can be the large one. */
export function SlotTile({
  slot,
  isOnStage = false,
  isHidden = false,
}: {
  slot: VideoSlot
  isOnStage?: boolean
  isHidden?: boolean
}) {
  const t = useT()
  const tiles = useSlotTiles(slot)
  const isSpotlit = useWatching((state) => isOnStage && state.spotlightClientId === slot.clientId)
  const name = slotLabel(slot, t)
  const kinds = slotKinds(slot, t)

  const screen = tiles.find(({ broadcast }) => isScreen(broadcast))
  const camera = tiles.find(({ broadcast }) => !isScreen(broadcast))
  const [main, inset] = [screen, camera].filter((tile) => tile?.stream)
  const isSilent = useSilence(main?.stream)
  const isWatched = tiles.length > 0
  const offersScreen = isWatched && slot.screen && !screen

  return (
    <Tile
      name={name}
      details={kinds && <small>{kinds}</small>}
      className={`${isSpotlit ? 'spotlit' : ''} ${main ? '' : 'empty'}`}
      isHidden={isHidden}
      isShowing={main !== undefined}
      picture={
        main ? (
          <>
            <TileVideo stream={main.stream!} onTooLarge={() => stopClient(slot)} />
            {inset && (
              <TileVideo stream={inset.stream!} className="inset" onTooLarge={() => stopClient(slot)} />
            )}
            {isSilent && <p className="tile-silence">{t('channelVideo.connecting')}</p>}
          </>
        ) : (
          <div className="tile-person">
            <span aria-hidden="true" style={{ '--tone': pokeAvatarTone(name) } as React.CSSProperties}>
              {pokeInitials(name)}
            </span>
            {isWatched && <p>{t('channelVideo.connecting')}</p>}
          </div>
        )
      }
      controls={
        isWatched && (
          <>
            {main && <ShareSoundControls tile={main} />}
            <TileButton title={t('channelVideo.stop')} onClick={() => stopClient(slot)}>
              {t('channelVideo.stop')}
            </TileButton>
          </>
        )
      }
      offer={
        (!isWatched || offersScreen) && (
          <button type="button" className="primary" onClick={() => watchClient(slot)}>
            {t(offersScreen ? 'channelVideo.watchScreen' : 'channelVideo.watch')}
          </button>
        )
      }
      onChoose={
        isOnStage && main
          ? () => useWatching.setState({ spotlightClientId: isSpotlit ? null : slot.clientId })
          : undefined
      }
    />
  )
}

/*
 * Offers two volumes for one bot. The local one is kept by client id in the store and changes with
 * each move of the slider; the remote one goes to the server through `AppliedSlider`, which waits
 * until people let go. Both remember what was chosen only for as long as the store's value does
 * not yet, or not exactly, say it.
 */
import type { BotInfo } from '@brondal/shared/music-bots/records.ts'
import { type ReactNode, useState } from 'react'
import {
  DEFAULT_CLIENT_AUDIO,
  gainToSliderPercent,
  gainToVolumePercent,
  sliderPercentToGain,
  volumePercentToDbLabel,
  volumePercentToGain,
} from '../audio/client-volume.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { useClientStore } from '../store/client-store.ts'
import { AppliedSlider } from './AppliedSlider.tsx'

/**
 * The end of both sliders, though their units differ: places on the local one, percent on the
 * remote one.
 */
const MOST = 200

/** How loud the bot is here, and how loud it is for everybody. */
export function PlayerVolumes({ bot }: { bot: BotInfo }) {
  return (
    <div className="player-volumes">
      <LocalVolume clientId={bot.clientId} />
      <RemoteVolume volume={bot.volume} />
    </div>
  )
}

function LocalVolume({ clientId }: { clientId: number }) {
  const t = useT()
  // A client whose volume nobody has touched has no entry and gets the defaults.
  const { volume } = useClientStore(({ clientAudio }) => clientAudio[clientId] ?? DEFAULT_CLIENT_AUDIO)
  const { setClientLocalAudio } = useClientStore.getState()
  // Several places of the slider share one whole percent. Worked out from it, each step of a key would lead back.
  const [chosen, setChosen] = useState<{ place: number; volume: number }>()
  // The remembered place counts only while it still belongs to the stored volume. If that changes
  // elsewhere, the place is worked out anew from the percent through the gain.
  const place =
    chosen?.volume === volume ? chosen.place : Math.round(gainToSliderPercent(volumePercentToGain(volume)))
  const label = volumePercentToDbLabel(volume)
  return (
    <Volume icon={<SpriteIcon id="client-volume" />} caption={t('duradAro.localVolume')} label={label}>
      <input
        type="range"
        min={0}
        max={MOST}
        aria-label={t('duradAro.localVolumeAria')}
        aria-valuetext={label}
        value={place}
        onChange={({ target: { valueAsNumber: place } }) => {
          // The way back: place to gain to percent. That percent is stored together with the
          // place, so the comparison above holds as soon as the store has it.
          const volume = gainToVolumePercent(sliderPercentToGain(place))
          setChosen({ place, volume })
          setClientLocalAudio(clientId, { volume })
        }}
      />
    </Volume>
  )
}

/**
 * `AppliedSlider` reports each move through `onMove`, and undefined once the answer is there. The
 * label thus shows the chosen percent during a drag and `volume` afterwards.
 */
function RemoteVolume({ volume }: { volume: number }) {
  const t = useT()
  const [chosen, setChosen] = useState<number>()
  const { setBotVolume } = useClientStore.getState()
  return (
    <Volume caption={t('duradAro.remoteVolume')} label={`${chosen ?? volume} %`}>
      <AppliedSlider
        label={t('duradAro.remoteVolumeAria')}
        max={MOST}
        value={volume}
        textOf={(percent) => `${percent} %`}
        onMove={setChosen}
        onApply={setBotVolume}
      />
    </Volume>
  )
}

/**
 * The `output` shows the label as text, since one slider speaks in decibels and the other in
 * percent. The `i` is an empty mark for 100%, placed by the styles.
 */
function Volume(props: { icon?: ReactNode; caption: string; label: string; children: ReactNode }) {
  const { icon, caption, label, children } = props
  return (
    <div>
      <span className="muted">
        {icon}
        {caption}
      </span>
      <div className="volume-slider">
        {children}
        <i title="100%" />
      </div>
      <output>{label}</output>
    </div>
  )
}

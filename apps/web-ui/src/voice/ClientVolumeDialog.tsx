/*
 * Lets people try a volume for one person and then keep it or take it back. Moving the slider
 * turns its position into a gain and then into a volume, which goes to the store at once.
 * Confirming therefore has nothing left to write, while cancelling writes back the volume from
 * when the dialog opened.
 */
import { useState } from 'react'
import {
  DEFAULT_CLIENT_AUDIO,
  gainToSliderPercent,
  gainToVolumePercent,
  sliderPercentToGain,
  volumePercentToDbLabel,
  volumePercentToGain,
} from '../audio/client-volume.ts'
import { ModalDialog } from '../dialogs/ModalDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { useClientStore } from '../store/client-store.ts'
import type { DialogProps } from '../store/subject.ts'
import './voice-dialogs.css'

/**
 * A position of the slider, not a stored volume: the reset button hands it to move, which works
 * out the volume.
 */
const UNCHANGED_VOLUME = 100

/** Whose volume is changed. */
export type VolumeDialogTarget = { clientId: number; nickname: string; uniqueId: string | null }

/** How loud one person is here. People hear each step, and what they cancel was only a trial. */
export function ClientVolumeDialog({ target, onClose }: DialogProps<VolumeDialogTarget>) {
  const t = useT()
  const { clientId, nickname, uniqueId } = target
  const { clientAudio, setClientLocalAudio } = useClientStore.getState()
  // State keeps the value of the first render. Read afresh, it would be the last trial volume, and
  // cancel would restore nothing.
  const [before] = useState((clientAudio[clientId] ?? DEFAULT_CLIENT_AUDIO).volume)
  const [slider, setSlider] = useState(gainToSliderPercent(volumePercentToGain(before)))
  const volumeAt = (position: number) => gainToVolumePercent(sliderPercentToGain(position))
  const label = volumePercentToDbLabel(volumeAt(slider))

  const apply = (volume: number) => setClientLocalAudio(clientId, { volume }, uniqueId ?? undefined)
  function move(position: number) {
    setSlider(position)
    apply(volumeAt(position))
  }
  // Calls the onClose of the props, not cancel, which would undo the trial.
  function keep() {
    onClose()
    return false
  }
  function cancel() {
    apply(before)
    onClose()
  }

  return (
    <ModalDialog
      title={t('clientVolume.title', { name: shortened(nickname) })}
      icon="client-volume"
      width={420}
      act={t('common.ok')}
      buttons={
        <button type="button" onClick={() => move(UNCHANGED_VOLUME)}>
          {t('clientVolume.reset')}
        </button>
      }
      onConfirm={keep}
      onClose={cancel}
    >
      <div className="client-volume">
        <input
          type="range"
          min={0}
          max={200}
          aria-label={t('clientVolume.ariaLocal')}
          aria-valuetext={label}
          value={slider}
          onChange={(event) => move(event.target.valueAsNumber)}
        />
        <output>{label}</output>
      </div>
      <p className="muted">{t('clientVolume.hint')}</p>
      <p>
        {t('clientVolume.master')} <bdi>{label}</bdi>
      </p>
    </ModalDialog>
  )
}

function shortened(nickname: string): string {
  // Spreading splits by code points, so no emoji is cut in half. 28 letters stay whole; 29 become
  // 26 and an ellipsis.
  const letters = [...nickname]
  return letters.length > 28 ? `${letters.slice(0, 26).join('')}…` : nickname
}

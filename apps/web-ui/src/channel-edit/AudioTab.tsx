/*
 * Lets people set the sound of a channel, by a preset or by codec and quality. Both ways write the
 * same two form fields, and the preset shown is worked out from them at each drawing, so the two
 * halves cannot disagree. The bandwidth below comes from the same pair.
 */
import { CODEC_OPUS_MUSIC, CODEC_OPUS_VOICE } from '@brondal/shared/audio/voice-size.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { AUDIO_PRESETS, applyPreset, detectPreset, formatBandwidth } from './audio-presets.ts'
import { Choices } from './Choices.tsx'
import type { ChannelEdit } from './edit-state.ts'

export function AudioTab({ edit: { form, change } }: { edit: ChannelEdit }) {
  const t = useT()
  // Both must stay numbers, because detectPreset compares them with ===. The select and the slider
  // deliver strings, hence the Number around their values. With the voice codec, quality 6 shows
  // "desktop", and one step on to 7 shows "custom".
  const { codec, codecQuality } = form
  return (
    <>
      <Choices
        legend={t('channelEdit.section.preset')}
        choices={[...AUDIO_PRESETS, 'custom' as const].map((id) => ({
          id,
          label: t(`channelEdit.preset.${id}`),
        }))}
        chosen={detectPreset(codec, codecQuality)}
        // "Custom" is whatever people set below.
        onChoose={(preset) => preset !== 'custom' && change(applyPreset(preset))}
      />
      <fieldset>
        <legend>{t('channelEdit.section.customSettings')}</legend>
        <label className="field">
          {t('channelEdit.field.codec')}
          <select value={codec} onChange={({ target }) => change({ codec: Number(target.value) })}>
            <option value={CODEC_OPUS_VOICE}>{t('channelEdit.codec.opusVoice')}</option>
            <option value={CODEC_OPUS_MUSIC}>{t('channelEdit.codec.opusMusic')}</option>
          </select>
        </label>
        <label className="field">
          {t('channelEdit.field.quality')}
          <span className="quality">
            <input
              type="range"
              min={1}
              max={10}
              value={codecQuality}
              onChange={({ target }) => change({ codecQuality: Number(target.value) })}
            />
            <output>{codecQuality}</output>
          </span>
        </label>
      </fieldset>
      <p>{t('channelEdit.bandwidthRequired', { value: formatBandwidth(codec, codecQuality) })}</p>
    </>
  )
}

/*
 * Lets people pick the quality of a screen broadcast from radio buttons. The server's limit is
 * fetched per connection and turned into a working limit, which decides what is enabled, what is
 * checked and which numbers are shown. A choice goes straight into the settings under `PRESET`,
 * and the checked button is worked out again from there, so there is no second copy of it in the
 * component.
 */
import { VIDEO_BITRATE_UNKNOWN_LIMIT_KBPS } from '@brondal/shared/video/bitrate-limit.ts'
import { useEffect, useId, useState } from 'react'
import { useT } from '../../i18n/I18nProvider.tsx'
import { useSetting, writeSetting } from '../../settings/settings.ts'
import {
  effectiveLimitKbps,
  effectiveScreenPreset,
  isScreenPresetAvailable,
  resolveScreenPreset,
  SCREEN_PRESETS,
  type ScreenPreset,
  screenPresetRequiredKbps,
} from '../own/presets.ts'
import { fetchVideoPermissions } from '../own/server-rates.ts'

const PRESET = 'brondal.settings.screenShare.preset'

/** Sharp texts, smooth games, or something of both: as far as the server lets it through. */
export function QualityChoice({ connectionId }: { connectionId: string }) {
  const t = useT()
  const group = useId()
  const maxKbps = useMaxKbps(connectionId)
  // Two values are kept apart on purpose: `limitKbps` is what the presets are measured against,
  // while the raw `maxKbps` still tells unknown (null) and unlimited (negative) apart for
  // `limitText`.
  const limitKbps = effectiveLimitKbps(maxKbps)
  // The stored preset may ask for more than the server allows. Only what is displayed is adapted
  // to the limit; the setting keeps what people picked.
  const effective = effectiveScreenPreset(useSetting(PRESET), limitKbps)

  function detailsOf(preset: ScreenPreset): string {
    const { height, fps, targetKbps } = resolveScreenPreset(preset, limitKbps)
    return t('screenShare.presetDetail', { height, fps, kbps: targetKbps })
  }

  return (
    <fieldset className="quality-choice" aria-label={t('screenShare.qualityAria')}>
      <legend>{t('screenShare.quality')}</legend>
      {SCREEN_PRESETS.map((preset) => {
        const isAvailable = isScreenPresetAvailable(preset, limitKbps)
        const kbps = screenPresetRequiredKbps(preset, limitKbps)
        return (
          <label
            key={preset}
            className="check"
            aria-disabled={!isAvailable}
            title={isAvailable ? detailsOf(preset) : t('screenShare.presetAboveLimit', { kbps })}
          >
            <input
              type="radio"
              name={group}
              checked={preset === effective}
              disabled={!isAvailable}
              onChange={() => writeSetting(PRESET, preset)}
            />
            {t(`screenShare.preset.${preset}`)}
          </label>
        )
      })}
      <p className="muted">
        {detailsOf(effective)} · {limitText()}
      </p>
    </fieldset>
  )

  function limitText(): string {
    // Null has to be handled first: `null < 0` is false, so an unknown limit would otherwise be
    // printed as a number.
    if (maxKbps === null) return t('screenShare.limitUnknown', { kbps: VIDEO_BITRATE_UNKNOWN_LIMIT_KBPS })
    return maxKbps < 0 ? t('screenShare.limitUnlimited') : t('screenShare.limit', { kbps: maxKbps })
  }
}

/** null as long as the server has not told it. */
function useMaxKbps(connectionId: string): number | null {
  const [maxKbps, setMaxKbps] = useState<number | null>(null)
  useEffect(() => {
    // `??` replaces only a missing value, so 0 (nothing allowed) and -1 (unlimited) get through
    // unchanged.
    fetchVideoPermissions(connectionId).then((permissions) => setMaxKbps(permissions?.maxKbps ?? null))
  }, [connectionId])
  return maxKbps
}

/*
 * Draws a settings row in which people choose between beta and release. It keeps no state: a
 * choice goes to `onChoose`, and the select changes only when the parent passes another `channel`.
 */
import type { UpdateChannel } from '@brondal/shared/updates/records.ts'
import { SettingsRow } from '../controls/controls.tsx'
import { useT } from '../i18n/I18nProvider.tsx'

/** Which builds people want to be offered. As long as nothing is released, those are betas. */
export function UpdateChannelRow({
  channel,
  releaseChannelEnabled: isReleaseOffered = true,
  onChoose,
}: {
  /**
   * Anything but `release` is shown as beta, also while the channel is not known yet.
   */
  channel?: string
  /**
   * A missing value counts as true. False shows beta even if `channel` is `release`, disables that
   * option and switches to the hint for betas only.
   */
  releaseChannelEnabled?: boolean
  onChoose(channel: UpdateChannel): void
}) {
  const t = useT()
  return (
    <SettingsRow
      label={t('settings.application.updateChannel')}
      hint={t(`settings.application.updateChannelHint${isReleaseOffered ? '' : 'BetaOnly'}`)}
    >
      {(names) => (
        <select
          {...names}
          value={isReleaseOffered && channel === 'release' ? 'release' : 'beta'}
          onChange={({ target }) => onChoose(target.value as UpdateChannel)}
        >
          <option value="beta">{t('common.beta')}</option>
          <option value="release" disabled={!isReleaseOffered}>
            {t(isReleaseOffered ? 'common.release' : 'common.releaseUnavailable')}
          </option>
        </select>
      )}
    </SettingsRow>
  )
}

/*
 * Draws the bare select for beta or release, without a row around it. The parent holds the value
 * and hears of a choice through `onChoose`.
 */
import { UPDATE_RELEASE_CHANNEL_ENABLED, type UpdateChannel } from '@brondal/shared/updates/records.ts'
import type { ComponentProps } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'

/** Which builds people want to be offered. As long as nothing is released, those are betas. */
export function UpdateChannelSelect({
  channel,
  isReleaseOffered = UPDATE_RELEASE_CHANNEL_ENABLED,
  onChoose,
  ...select
}: {
  channel: string | undefined
  /**
   * Must be passed, but undefined takes the shared constant. False disables the release option and
   * shows beta.
   */
  isReleaseOffered: boolean | undefined
  onChoose(channel: UpdateChannel): void
} & ComponentProps<'select'>) {
  const t = useT()
  // The caller's attributes are spread first, so they cannot replace `value` or `onChange`.
  return (
    <select
      {...select}
      value={isReleaseOffered && channel === 'release' ? 'release' : 'beta'}
      onChange={({ target }) => onChoose(target.value as UpdateChannel)}
    >
      <option value="beta">{t('common.beta')}</option>
      <option value="release" disabled={!isReleaseOffered}>
        {t(isReleaseOffered ? 'common.release' : 'common.releaseUnavailable')}
      </option>
    </select>
  )
}

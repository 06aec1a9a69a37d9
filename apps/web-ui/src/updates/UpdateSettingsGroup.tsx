import { useEffect, useState } from 'react'
import { brondalInvoke, brondalOn } from '../bridge/brondal.ts'
import { SettingsGroup, SettingsRow } from '../controls/controls.tsx'
import { useAttempt } from '../controls/use-attempt.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { UpdateChannelSelect } from './UpdateChannelSelect.tsx'

type Shown = { channel?: string; releaseChannelEnabled?: boolean }

/** The channel of updates. It can change in the updater window as well. */
export function UpdateSettingsGroup() {
  const t = useT()
  const [{ channel, releaseChannelEnabled }, show] = useState<Shown>({})
  const [error, attempt] = useAttempt()
  useEffect(() => {
    const unsubscribe = brondalOn('updater.statusChanged', show)
    brondalInvoke('updater.getChannel').then(show, () => {})
    return unsubscribe
  }, [])

  return (
    <SettingsGroup
      title={t('settings.application.updates')}
      description={t('settings.application.updatesDescription')}
      error={error}
    >
      <SettingsRow
        label={t('settings.application.updateChannel')}
        hint={t(
          releaseChannelEnabled === false
            ? 'settings.application.updateChannelHintBetaOnly'
            : 'settings.application.updateChannelHint',
        )}
      >
        {(names) => (
          <UpdateChannelSelect
            {...names}
            channel={channel}
            isReleaseOffered={releaseChannelEnabled}
            onChoose={(chosen) => attempt(() => brondalInvoke('updater.setChannel', chosen))}
          />
        )}
      </SettingsRow>
    </SettingsGroup>
  )
}

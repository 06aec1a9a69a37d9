/*
 * Shows the update channel in the settings and lets people change it. The state comes from the
 * bridge alone, as one answer at the start and as events later.
 */
import { useEffect, useState } from 'react'
import { brondalInvoke, brondalOn } from '../bridge/brondal.ts'
import { SettingsGroup } from '../controls/controls.tsx'
import { useAttempt } from '../controls/use-attempt.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { UpdateChannelRow } from './UpdateChannelRow.tsx'

/** The channel of updates. It can change in the updater window as well. */
export function UpdateSettingsGroup() {
  const t = useT()
  const [state, setState] = useState<{ channel?: string; releaseChannelEnabled?: boolean }>({})
  const [error, attempt] = useAttempt()
  // Subscribes before asking, so that no change in between is missed. If the question fails, the
  // row keeps its defaults.
  useEffect(() => {
    const unsubscribe = brondalOn('updater.statusChanged', setState)
    brondalInvoke('updater.getChannel').then(setState, () => {})
    return unsubscribe
  }, [])

  // A choice does not touch `state`. The select follows when the event arrives, and a refused
  // choice leaves the old channel and shows an error.
  return (
    <SettingsGroup
      title={t('settings.application.updates')}
      description={t('settings.application.updatesDescription')}
      error={error}
    >
      <UpdateChannelRow
        {...state}
        onChoose={(channel) => attempt(() => brondalInvoke('updater.setChannel', channel))}
      />
    </SettingsGroup>
  )
}

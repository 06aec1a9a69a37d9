/*
 * Shows one switch for starting with the system and one for starting hidden. The state is read
 * once when the group appears, and until then both switches are off and disabled. A change is
 * shown at once and then replaced by what the main process answers, or by a fresh reading if it
 * fails.
 */
import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { AutostartState } from '@brondal/shared/preferences/records.ts'
import { useEffect, useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { SettingsGroup, SwitchRow } from '../controls/controls.tsx'
import { useT } from '../i18n/I18nProvider.tsx'

/** Whether the client starts with the system, and how. Only the main process knows, so that is asked each time. */
export function AutostartSettingsGroup() {
  const t = useT()
  const [state, setState] = useState<AutostartState>()
  const [error, setError] = useState('')

  useEffect(() => {
    readAutostart().then(setState)
  }, [])

  // Just the field that was switched is sent, so turning autostart on says nothing about starting
  // hidden.
  async function change(wanted: Partial<Pick<AutostartState, 'enabled' | 'startHidden'>>) {
    setError('')
    // Lays the wish over the state: { enabled: false, startHidden: true } with { enabled: true }
    // keeps startHidden as true. A state that is not known yet stays undefined.
    setState((shown) => shown && { ...shown, ...wanted })
    try {
      setState(await brondalInvoke('app.setAutostart', wanted))
    } catch (failure) {
      console.warn('[autostart] update failed', failure)
      setError(errorText(failure))
      // The switch already shows the wish, which was refused, so the real state is asked for
      // again. This cannot throw in turn, because readAutostart catches a failed request.
      setState(await readAutostart())
    }
  }

  // Undefined while the state is still being read, so the hint does not speak of a missing support
  // before that is known.
  const isUnsupported = state && !state.supported
  // The second switch also needs autostart to be on, as starting hidden means nothing without it.
  return (
    <SettingsGroup
      title={t('settings.application.startup')}
      description={t('settings.application.startupDescription')}
      error={error}
    >
      <SwitchRow
        label={t('settings.application.autostart')}
        hint={t(`settings.application.${isUnsupported ? 'autostartUnsupported' : 'autostartHint'}`)}
        value={state?.enabled ?? false}
        disabled={!state?.supported}
        onChange={(enabled) => change({ enabled })}
      />
      <SwitchRow
        label={t('settings.application.autostartHidden')}
        hint={t('settings.application.autostartHiddenHint')}
        value={state?.startHidden ?? false}
        disabled={!state?.supported || !state.enabled}
        onChange={(startHidden) => change({ startHidden })}
      />
    </SettingsGroup>
  )
}

/**
 * A request that fails counts as unsupported, which leaves both switches disabled.
 */
const readAutostart = () =>
  brondalInvoke('app.getAutostart').catch(() => ({ supported: false, enabled: false, startHidden: false }))

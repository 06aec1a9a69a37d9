/*
 * Shows a switch for starting with the system. The state is read once on appearing, and until it
 * is known the switch is off and disabled. Switching shows the wish at once, then the answer of
 * the main process takes its place, or a new reading after a failure.
 */
import { errorText } from '@brondal/shared/errors/error-text.ts'
import type { AutostartState } from '@brondal/shared/records/preferences.ts'
import { useEffect, useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { useT } from '../i18n/I18nProvider.tsx'
import { SettingsGroup, SwitchRow } from './controls.tsx'

/** Whether the client starts with the system. Only the main process knows, so that is asked each time. */
export function AutostartSettingsGroup() {
  const t = useT()
  const [state, setState] = useState<AutostartState>()
  const [error, setError] = useState('')

  useEffect(() => {
    readAutostart().then(setState)
  }, [])

  // Clears the old error first, so a message does not outlast the attempt it belongs to.
  async function enable(enabled: boolean) {
    setError('')
    // Changes enabled alone and keeps the other fields. A state that has not been read yet stays
    // undefined.
    setState((shown) => shown && { ...shown, enabled })
    try {
      setState(await brondalInvoke('app.setAutostart', { enabled }))
    } catch (failure) {
      console.warn('[autostart] update failed', failure)
      setError(errorText(failure))
      // Takes back the wish shown above by asking for the real state. The reading catches its own
      // failure, so nothing is thrown from here.
      setState(await readAutostart())
    }
  }

  // Stays undefined until the state is known, which keeps the usual hint in place while waiting.
  const isUnsupported = state && !state.supported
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
        onChange={enable}
      />
    </SettingsGroup>
  )
}

/**
 * A failed request is turned into an unsupported state, so the switch stays disabled and the hint
 * says why.
 */
const readAutostart = () =>
  brondalInvoke('app.getAutostart').catch(() => ({ supported: false, enabled: false, startHidden: false }))

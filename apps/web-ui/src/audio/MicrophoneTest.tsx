/*
 * Runs a microphone test and draws its level, with the threshold beside it where one counts.
 * `toggle` only flips `isTesting`; two effects do the work from there. The first opens the
 * microphone and feeds smoothed levels into the meter, the second plays the microphone back while
 * the monitor setting is on. Each run has its own AbortController, and aborting it is the one way
 * to end a run, whether through the button, another device or leaving the page.
 */
import type { AudioDeviceSelection } from '@brondal/shared/audio/devices.ts'
import { errorText } from '@brondal/shared/errors/error-text.ts'
import { useEffect, useState } from 'react'
import { PersistentCheckbox, SettingsRow } from '../controls/controls.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { SpriteIcon } from '../icons/SpriteIcon.tsx'
import { useSetting } from '../settings/settings.ts'
import { LevelMeter } from './LevelMeter.tsx'
import { startMicMonitor } from './mic-monitor.ts'
import { hearMicrophone, smoothLevel } from './mic-test.ts'
import { gateText, thresholdToGate } from './threshold.ts'

type Props = {
  /** Absent as long as there is none. */
  microphone?: AudioDeviceSelection
  /** The voice engine opens it, not the page. */
  isNative: boolean
  /** From which level on people are heard. Absent where that does not decide. */
  threshold?: number
  onThreshold(threshold: number): void
  /**
   * Must keep its identity between renders, as a `useState` setter does. Both effects depend on
   * it, so a new function would restart a running test.
   */
  onProblem(problem: string): void
}

/** People see how loud their microphone is and, if they like, hear it. It ends with the page. */
export function MicrophoneTest({ microphone, isNative, threshold, onThreshold, onProblem }: Props) {
  const t = useT()
  const [isTesting, setTesting] = useState(false)
  const [level, setLevel] = useState(0)
  const isMonitored = useSetting('brondal.settings.audio.micTestMonitor')
  // Plain strings serve as effect dependencies. The `microphone` object may be a new one at each
  // render and would then restart the test for the same device.
  const { id, name } = microphone ?? { id: '', name: '' }

  useEffect(() => {
    if (!isTesting) return
    const closing = new AbortController()
    // The updater form smooths against the latest level, so `level` need not be a dependency. If
    // it were, every new level would reopen the microphone.
    const hear = (heard: number) => setLevel((shown) => smoothLevel(shown, heard))
    // Others hear nothing meanwhile. Whoever turns away has forgotten it.
    window.addEventListener('blur', () => setTesting(false), { signal: closing.signal })
    hearMicrophone({ id, name }, { isNative, hear }, closing.signal).catch((error) => {
      // Once the run is aborted, a failure belongs to a test that has ended. Reporting it could
      // put an old error over a new test, or stop that one.
      if (closing.signal.aborted) return
      onProblem(errorText(error))
      setTesting(false)
    })
    return () => closing.abort()
  }, [isTesting, id, name, isNative, onProblem])

  // Kept apart from the measuring effect, so that switching the monitor on or off leaves the
  // running test alone. A failure here is reported, but the level is still measured.
  useEffect(() => {
    if (!isTesting || !isMonitored) return
    const closing = new AbortController()
    startMicMonitor({ id, name }, closing.signal).catch((error) => {
      if (!closing.signal.aborted)
        onProblem(t('settings.audio.micMonitorFailed', { reason: errorText(error) }))
      closing.abort()
    })
    return () => closing.abort()
  }, [isTesting, isMonitored, id, name, onProblem, t])

  function toggle() {
    // Old problems and the last level go first, so a new test starts from zero.
    onProblem('')
    setLevel(0)
    setTesting(!isTesting)
  }

  return (
    <>
      <div className="wide">
        <MeterCaption threshold={threshold} level={isTesting ? level : undefined} />
        <LevelMeter level={isTesting ? level : 0} threshold={threshold} onThreshold={onThreshold} />
      </div>
      <SettingsRow label={t(isTesting ? 'settings.audio.testSpeakHint' : 'settings.audio.testLiveHint')}>
        <button
          type="button"
          disabled={!microphone && !isTesting}
          title={microphone ? undefined : t('settings.audio.micTestUnavailable')}
          onClick={toggle}
        >
          {t(isTesting ? 'settings.audio.testStop' : 'settings.audio.testStart')}
        </button>
      </SettingsRow>
      <PersistentCheckbox
        setting="brondal.settings.audio.micTestMonitor"
        label={t('settings.audio.micMonitor')}
        hint={t('settings.audio.micMonitorHint')}
        onChange={() => onProblem('')}
      />
    </>
  )
}

/** Names the meter. Where a threshold decides, it says whether people would be heard. `level` is absent without a test. */
function MeterCaption({ threshold, level }: { threshold?: number; level?: number }) {
  const t = useT()
  if (threshold === undefined) return <p>{t('voice.level')}</p>
  // A level equal to the threshold already counts as heard. Without a test it is never open, and
  // the icon shows the off state.
  const isOpen = level !== undefined && level >= threshold
  const heard = isOpen ? 'settings.audio.transmissionActive' : 'settings.audio.levelBelowThreshold'
  return (
    <p className="meter-caption">
      {t('settings.audio.thresholdLabel', { value: gateText(thresholdToGate(threshold)) })}
      <span className="muted">
        {t(level === undefined ? 'settings.audio.dragThreshold' : heard)}
        <SpriteIcon id={isOpen ? 'client-player_on' : 'client-player_off'} />
      </span>
    </p>
  )
}

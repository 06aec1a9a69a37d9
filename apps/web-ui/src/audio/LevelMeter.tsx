import { useT } from '../i18n/I18nProvider.tsx'
import { gateText, gateToThreshold, thresholdToGate } from './threshold.ts'

const SCALE = [-50, -40, -30, -20, -10, 0, 10, 20, 30, 40, 50]

/** How loud a microphone is. The marker, where there is one, is the level from which on people are heard. */
export function LevelMeter({
  level,
  threshold,
  onThreshold,
}: {
  level: number
  /** Absent where it decides nothing. */
  threshold?: number
  onThreshold(threshold: number): void
}) {
  const t = useT()
  const gate = threshold === undefined ? undefined : thresholdToGate(threshold)
  return (
    <div className="level-meter">
      <div className="track">
        <span className={level >= (threshold ?? 0) ? 'open' : ''} style={{ scale: `${level / 100} 1` }} />
      </div>
      {gate !== undefined && (
        <input
          type="range"
          min={-50}
          max={50}
          value={gate}
          title={t('settings.audio.thresholdTitle', { value: gateText(gate) })}
          aria-label={t('settings.audio.thresholdAria')}
          aria-valuetext={gateText(gate)}
          onChange={({ target }) => onThreshold(gateToThreshold(target.valueAsNumber))}
        />
      )}
      <div className="scale" aria-hidden>
        {SCALE.map((value) => (
          <span key={value}>{gateText(value)}</span>
        ))}
      </div>
    </div>
  )
}

import { useT } from '../i18n/I18nProvider.tsx'
import type { ConnectionTrendSample } from './use-statistics.ts'

const LEAST_TOP_PING = 100
const LEAST_TOP_LOSS = 1
const GRID = [10, 53, 96]

/** Ping and packet loss over the last two minutes. One answer alone is no trend. */
export function ConnectionTrend({ samples }: { samples: ConnectionTrendSample[] }) {
  const t = useT()
  if (samples.length < 2) return null
  const label = t('connInfo.trendLastMinutes')
  const line = (values: number[], leastTop: number) => linePoints(values, Math.max(leastTop, ...values))
  return (
    <figure className="connection-trend">
      <figcaption className="muted">{label}</figcaption>
      <svg viewBox="0 0 100 100" preserveAspectRatio="none" role="img" aria-label={label}>
        {GRID.map((y) => (
          <line key={y} x1="0" x2="100" y1={y} y2={y} />
        ))}
        <polyline
          className="ping"
          points={line(
            samples.map(({ ping }) => ping),
            LEAST_TOP_PING,
          )}
        />
        <polyline
          className="loss"
          points={line(
            samples.map(({ loss }) => loss),
            LEAST_TOP_LOSS,
          )}
        />
      </svg>
    </figure>
  )
}

/** On a grid of 100 by 100, between its lowest and its highest line. */
export function linePoints(values: number[], top: number): string {
  return values
    .map((value, index) => {
      const x = (index / Math.max(values.length - 1, 1)) * 100
      const y = 96 - (Math.min(top, Math.max(0, value)) / top) * 86
      return `${x},${y}`
    })
    .join(' ')
}

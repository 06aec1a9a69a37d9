/** What people choose in percent, by the names under which it is stored. */
const RANGES = {
  masterVolume: { lowest: 0, highest: 100, isWhole: false },
  /** Above 100 it amplifies. */
  microphoneVolume: { lowest: 0, highest: 300, isWhole: false },
  playbackBoost: { lowest: 100, highest: 200, isWhole: true },
  noiseSuppressionStrength: { lowest: 0, highest: 100, isWhole: true },
}
export type PercentSetting = keyof typeof RANGES

/**
 * A percentage that was stored or sent, brought into its range. What cannot be read keeps the last one: if it counted as
 * 0, people would hear nobody and not know why.
 */
export function readPercent(setting: PercentSetting, value: unknown, last: number): number {
  const percent = typeof value === 'string' && value.trim() !== '' ? Number(value) : value
  if (typeof percent !== 'number' || !Number.isFinite(percent)) return last
  const { lowest, highest, isWhole } = RANGES[setting]
  return Math.max(lowest, Math.min(highest, isWhole ? Math.round(percent) : percent))
}

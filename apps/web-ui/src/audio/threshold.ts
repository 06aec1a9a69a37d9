import { normalizeActivationThreshold } from '@brondal/shared/audio/level-scale.ts'
import { type Kind, readDecimal } from '../settings/kinds.ts'

/** A level from 0 to 100, from which on voice activation sends. People read it from -50 to +50. */
export const THRESHOLD_DEFAULT = 50

export const activationThreshold: Kind<number> = {
  byDefault: THRESHOLD_DEFAULT,
  read: (stored) => normalizeActivationThreshold(readDecimal(stored)),
  write: String,
}

export const thresholdToGate = (threshold: number): number =>
  Math.round(normalizeActivationThreshold(threshold)) - 50

export const gateToThreshold = (gate: number): number => Math.max(-50, Math.min(50, gate)) + 50

export const gateText = (gate: number): string => (gate > 0 ? `+${gate}` : String(gate))

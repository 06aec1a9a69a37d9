import type { SpatialPose, SpatialState } from '@brondal/shared/spatial-voice/records.ts'
import type { Place } from '../voice/controller/gains.ts'

export type Listener = SpatialState['listener']
/** Where somebody looks to stays the same when it is left out. */
export type ListenerPose = Omit<Listener, 'yawDeg'> & { yawDeg?: number }

/** How far a voice reaches, unless the plugin says otherwise. */
export const DEFAULT_RANGE = 22
const LEAST_RANGE = 0.5
const MOST_GAIN = 1.6
/** Closer than that they are heard less and less from one side. */
const NEAR = 1
const GAIN_FROM_BEHIND = 0.85

/** How somebody is heard who stands there: quieter with the distance, and a little quieter from behind. */
export function placeFromPose(listener: Listener, pose: SpatialPose): Place {
  const { azimuthDeg, distance } = seenFrom(listener, pose)
  return {
    gain: gainOf(pose, distance, azimuthDeg),
    pan: Math.min(1, distance / NEAR) * Math.sin((azimuthDeg * Math.PI) / 180),
  }
}

/** Straight ahead is 0 degrees, and to the right 90. */
export function seenFrom({ x, z, yawDeg }: Listener, pose: SpatialPose) {
  const [toRight, ahead] = [pose.x - x, pose.z - z]
  const azimuthDeg = (Math.atan2(toRight, ahead) * 180) / Math.PI - yawDeg
  return { azimuthDeg: azimuthDeg - 360 * Math.round(azimuthDeg / 360), distance: Math.hypot(toRight, ahead) }
}

function gainOf(
  { alive, volumeOverride, voiceRange = DEFAULT_RANGE }: SpatialPose,
  distance: number,
  azimuthDeg: number,
): number {
  if (alive === false) return 0
  if (volumeOverride !== undefined) return Math.max(0, Math.min(MOST_GAIN, volumeOverride))
  const range = Math.max(LEAST_RANGE, voiceRange)
  if (distance >= range) return 0
  if (distance <= 0.0001) return 1
  return (1 - distance / range) ** 2 * (1 - (1 - GAIN_FROM_BEHIND) * (Math.abs(azimuthDeg) / 180))
}

/** Plugins may send anything. What is no number would be heard as nothing, and by nobody. */
export function readPose({ x, y, z, voiceRange, alive, volumeOverride }: SpatialPose): SpatialPose {
  return {
    ...{ x: coordinate(x), y: coordinate(y), z: coordinate(z) },
    // Without an end it reaches everywhere.
    ...(typeof voiceRange === 'number' && !Number.isNaN(voiceRange) && { voiceRange }),
    ...(alive === false && { alive }),
    ...(Number.isFinite(volumeOverride) && { volumeOverride }),
  }
}

export function readListener({ x, y, z, yawDeg }: ListenerPose, last: Listener): Listener {
  return {
    ...{ x: coordinate(x), y: coordinate(y), z: coordinate(z) },
    yawDeg: yawDeg === undefined ? last.yawDeg : coordinate(yawDeg),
  }
}

function coordinate(value: unknown): number {
  const number = Number(value)
  return Number.isFinite(number) ? number : 0
}

import { VIDEO_BITRATE_UNKNOWN_LIMIT_KBPS } from '@brondal/shared/video/bitrate-limit.ts'

export const SCREEN_PRESETS = ['text', 'standard', 'smooth'] as const
export type ScreenPreset = (typeof SCREEN_PRESETS)[number]

/** What a preset means on a server with a certain limit. */
type ScreenPresetSpec = {
  /** The picture is never larger. */
  width: number
  height: number
  fps: number
  contentHint: 'detail' | 'motion'
  targetKbps: number
  /** With less, it is not offered. */
  minKbps: number
}

const STANDARD_MIN_KBPS = 1500
const FULL_HD = { width: 1920, height: 1080 }
const HD = { width: 1280, height: 720 }

export function resolveScreenPreset(preset: ScreenPreset, limitKbps: number): ScreenPresetSpec {
  const targetKbps = Math.min(limitKbps, 4000)
  switch (preset) {
    case 'text':
      return {
        ...{ width: 2560, height: 1440, fps: 15, contentHint: 'detail' },
        ...{ targetKbps: 2500, minKbps: 2500 },
      }
    case 'smooth':
      return limitKbps >= 6000
        ? { ...FULL_HD, fps: 60, contentHint: 'motion', targetKbps: 6000, minKbps: 0 }
        : { ...HD, fps: 60, contentHint: 'motion', targetKbps, minKbps: 0 }
    case 'standard':
      return { ...FULL_HD, fps: 30, contentHint: 'detail', targetKbps, minKbps: STANDARD_MIN_KBPS }
  }
}

export function isScreenPresetAvailable(preset: ScreenPreset, limitKbps: number): boolean {
  const { targetKbps, minKbps } = resolveScreenPreset(preset, limitKbps)
  return targetKbps > 0 && Math.max(targetKbps, minKbps) <= limitKbps
}

export function screenPresetRequiredKbps(preset: ScreenPreset, limitKbps: number): number {
  const { targetKbps, minKbps } = resolveScreenPreset(preset, limitKbps)
  return Math.max(targetKbps, minKbps)
}

/** What people get who have chosen this preset. Where the server allows none, it says so itself. */
export function effectiveScreenPreset(preset: ScreenPreset, limitKbps: number): ScreenPreset {
  const inOrder = [preset, 'standard', 'text', 'smooth'] as const
  return inOrder.find((candidate) => isScreenPresetAvailable(candidate, limitKbps)) ?? preset
}

/** From what the server has reported: -1 is no limit at all. */
export function effectiveLimitKbps(maxKbps: number | null | undefined): number {
  if (maxKbps === null || maxKbps === undefined || !Number.isFinite(maxKbps))
    return VIDEO_BITRATE_UNKNOWN_LIMIT_KBPS
  return maxKbps < 0 ? Number.POSITIVE_INFINITY : maxKbps
}

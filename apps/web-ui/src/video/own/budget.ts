import type { VideoBroadcastMode } from '@brondal/shared/video/records.ts'

export const CAMERA_TARGET_BPS = 1_200_000
export const CAMERA_WITH_SCREEN_BPS = 600_000

/** A broadcast by its rates, in bits per second. */
type Rates = {
  mode: VideoBroadcastMode
  /** What it is worth. */
  targetBps: number
  /** What the server has accepted. */
  serverBps: number
}

/** What to ask of the server for each of the broadcasts that run together: two of them share one budget. */
export function askedBps(broadcast: Rates, together: readonly Rates[], limitKbps: number): number {
  const screen = together.find(({ mode }) => mode === 'screen')
  const isShared = screen && together.some(({ mode }) => mode === 'camera')
  return isShared ? sharedBudgetBps(screen.targetBps, limitKbps) : broadcast.targetBps
}

/** What the encoder of a broadcast may take of that: a screen needs more than a face. */
export function encoderBps({ mode, targetBps, serverBps }: Rates, together: readonly Rates[]): number {
  if (together.length < 2) return Math.min(targetBps, serverBps)
  const total = Math.min(...together.map((each) => each.serverBps))
  const camera = cameraShareBps(total)
  return mode === 'camera' ? camera : total - camera
}

const sharedBudgetBps = (screenTargetBps: number, limitKbps: number): number =>
  Math.floor(Math.min(limitKbps * 1000, screenTargetBps + CAMERA_TARGET_BPS))

const cameraShareBps = (totalBps: number): number =>
  Math.min(CAMERA_WITH_SCREEN_BPS, Math.floor(totalBps / 3))

import type { OwnStreamViewers, VideoBroadcastMode } from '@brondal/shared/video/records.ts'
import { create } from 'zustand'
import type { ScreenPreset } from './presets.ts'

/** A camera or screen that people send, from the click that begins it to its end. */
export type Broadcast = {
  readonly mode: VideoBroadcastMode
  /** The server tab of that click, whichever is shown. */
  readonly connectionId: string
  /** Aborted at the end. Whoever has waited for something looks here before they go on. */
  readonly ending: AbortController

  /** What others see. There is none until the first one is captured. */
  source: CapturedSource | null
  /** The sound of the computer, where it goes along. */
  sound: MediaStreamTrack | null
  /** The newest change of source or sound, while it is under way. Older ones change nothing any more. */
  change: object | null
  /** The newest attempt to tell the server of all this. */
  publishing: object | null

  /** People on the server could see it at least once. */
  isLive: boolean
  /** The line to the server is lost. Until people are back where they were, nobody gets to see anything. */
  isInterrupted: boolean
  /** What the server was asked for and what it has accepted, in bits per second. 0: it does not know the broadcast. */
  requestedBps: number
  serverBps: number
  /** By this number the server knows the sound. 0: it knows of none. */
  audioSsrc: number
  sender: RTCRtpSender | null
}

export type CapturedSource = {
  stream: MediaStream
  track: MediaStreamTrack
  fps: number
  /** What it is worth, in bits per second. */
  targetBps: number
  /** Of a screen or window. */
  chosen?: { sourceId: string; preset: ScreenPreset }
  /** Of the camera that runs, which may be another one than people have chosen. */
  deviceId?: string | undefined
  /** From then on the picture stands still, and has to be captured anew. */
  broken?: Promise<void> | undefined
  /** From then on people are hidden with their room at times. */
  busy?: Promise<void> | undefined
  capturedAtMs: number
  /** Lets go of the camera or the screen. */
  end(): void
}

type OwnBroadcasts = {
  /** At most one of each kind, all on one server. */
  running: readonly Broadcast[]
  viewers: OwnStreamViewers['viewers']
  /** What went wrong last. It stays until people close it. */
  error: string
}

export const useOwnBroadcasts = create<OwnBroadcasts>()(() => ({ running: [], viewers: [], error: '' }))

export const runningBroadcasts = () => useOwnBroadcasts.getState().running

export const findBroadcast = (mode: VideoBroadcastMode, running = runningBroadcasts()) =>
  running.find((broadcast) => broadcast.mode === mode)

export function changeBroadcast(broadcast: Broadcast, change: Partial<Broadcast>): void {
  Object.assign(broadcast, change)
  // Whoever draws it looks at it anew.
  useOwnBroadcasts.setState(({ running }) => ({ running: [...running] }))
}

export const showError = (error: string) => useOwnBroadcasts.setState({ error })

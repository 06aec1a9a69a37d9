import type { OwnStreamViewers } from '@brondal/shared/video/records.ts'
import { create } from 'zustand'

export type OwnBroadcast = {
  screenStream: MediaStream | null
  cameraStream: MediaStream | null
  isSwitchingScreen: boolean
  isScreenAudioLive: boolean
  toggleScreenAudio(): void
  changeScreen(): void
  stopScreen(): void
  changeCamera(): void
  stopCamera(): void
  viewers: OwnStreamViewers['viewers']
}

type InfoVideoDock = {
  /** Where the info panel lets videos be drawn. */
  slot: HTMLElement | null
  own: OwnBroadcast | null
  videoCount: number
  view: 'info' | 'video'
  watchTogetherOpenRequested: boolean
  setSlot(slot: HTMLElement | null): void
  setOwn(own: OwnBroadcast | null): void
  setVideoCount(count: number): void
  setView(view: 'info' | 'video'): void
  requestWatchTogether(): void
  consumeWatchTogetherOpenRequest(): void
}

/** What the info panel and the videos have to know of each other. */
export const useInfoVideoDock = create<InfoVideoDock>()((set) => ({
  slot: null,
  own: null,
  videoCount: 0,
  view: 'info',
  watchTogetherOpenRequested: false,

  setSlot: (slot) => set({ slot }),
  setView: (view) => set({ view }),
  // People see their own broadcast when it starts. After that the choice is theirs.
  setOwn: (own) => set((dock) => (own && !dock.own ? { own, view: 'video' } : { own })),
  setVideoCount: (videoCount) => set(videoCount === 0 ? { videoCount, view: 'info' } : { videoCount }),
  requestWatchTogether: () => set({ watchTogetherOpenRequested: true }),
  consumeWatchTogetherOpenRequest: () => set({ watchTogetherOpenRequested: false }),
}))

/** The frame names by which the main process recognises the pop-out windows of the main window. */
export const CHANNEL_VIDEO_POPOUT_FRAME = 'brondal-channel-video'
export const WATCH_TOGETHER_POPOUT_FRAME = 'brondal-watch-together'

export type PopoutFrame = typeof CHANNEL_VIDEO_POPOUT_FRAME | typeof WATCH_TOGETHER_POPOUT_FRAME

/** What their pages measure at first. */
export const POPOUT_SIZES: Record<PopoutFrame, { width: number; height: number }> = {
  [CHANNEL_VIDEO_POPOUT_FRAME]: { width: 960, height: 640 },
  [WATCH_TOGETHER_POPOUT_FRAME]: { width: 1180, height: 700 },
}

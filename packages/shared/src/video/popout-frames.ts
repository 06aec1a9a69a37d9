/** The frame names by which the main process recognises the pop-out windows of the main window. */
export const CHANNEL_VIDEO_POPOUT_FRAME = 'brondal-channel-video'
export const WATCH_TOGETHER_POPOUT_FRAME = 'brondal-watch-together'

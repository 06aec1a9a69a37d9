/** The limit that both sides assume while the server has not reported its own. */
export const VIDEO_BITRATE_UNKNOWN_LIMIT_KBPS = 2500

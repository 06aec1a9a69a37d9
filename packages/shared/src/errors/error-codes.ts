/** The whole message of a request that failed because the server does not know the privilege key. */
export const PRIVILEGE_KEY_INVALID_ERROR = 'privilege-key-invalid'
export const PRIVILEGE_KEY_INVALID_ERROR_ID = 3840

/** The whole message of a failed join when the server no longer has the video broadcast. */
export const VIDEO_BROADCAST_GONE_ERROR = 'video-broadcast-gone'

export const RTC_NOT_OWNER_ERROR = 'rtc-not-owner'

/** Also true for the error as a page receives it, wrapped in the text of the failed request. */
export function isRtcNotOwnerError(error: unknown): boolean {
  // Errors that cross the page bridge are no instances of the page's own Error.
  const text = typeof error === 'object' && error !== null && 'message' in error ? error.message : error
  return typeof text === 'string' && text.includes(RTC_NOT_OWNER_ERROR)
}

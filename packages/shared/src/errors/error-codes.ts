import { errorMessage } from './error-text.ts'

/** The whole message of a request that failed because the server does not know the privilege key. */
export const PRIVILEGE_KEY_INVALID_ERROR = 'privilege-key-invalid'
export const PRIVILEGE_KEY_INVALID_ERROR_ID = 3840

/** The whole message of a failed join when the server no longer has the video broadcast. */
export const VIDEO_BROADCAST_GONE_ERROR = 'video-broadcast-gone'

export const RTC_NOT_OWNER_ERROR = 'rtc-not-owner'

// Also true for the errors as a page receives them, wrapped in the text of the failed request.
export const isPrivilegeKeyInvalidError = (error: unknown) => says(error, PRIVILEGE_KEY_INVALID_ERROR)
export const isRtcNotOwnerError = (error: unknown) => says(error, RTC_NOT_OWNER_ERROR)
export const isVideoBroadcastGoneError = (error: unknown) => says(error, VIDEO_BROADCAST_GONE_ERROR)

const says = (error: unknown, code: string): boolean => errorMessage(error).includes(code)

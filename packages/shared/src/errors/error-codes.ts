import { errorKey } from './error-text.ts'

/** Numbers that servers refuse commands with, where both sides act on them. */
export const ERROR_WRONG_SERVER_PASSWORD = 1028
export const ERROR_INSUFFICIENT_PERMISSIONS = 2568
export const PRIVILEGE_KEY_INVALID_ERROR_ID = 3840

/** Refusals of the main process that the pages say in their own words: they know them by these keys. */
export const PRIVILEGE_KEY_INVALID_ERROR = 'privilege-key-invalid'
/** The server no longer has the video broadcast. */
export const VIDEO_BROADCAST_GONE_ERROR = 'video-broadcast-gone'
/** Another window has the connection for pictures. */
export const RTC_NOT_OWNER_ERROR = 'rtc-not-owner'

/** The message is for the log: the key, and what follows it. */
export const codedError = (key: string, details = '', options?: ErrorOptions): Error =>
  Object.assign(new Error(key + details, options), { key })

export const isPrivilegeKeyInvalidError = (error: unknown) => errorKey(error) === PRIVILEGE_KEY_INVALID_ERROR
export const isRtcNotOwnerError = (error: unknown) => errorKey(error) === RTC_NOT_OWNER_ERROR
export const isVideoBroadcastGoneError = (error: unknown) => errorKey(error) === VIDEO_BROADCAST_GONE_ERROR

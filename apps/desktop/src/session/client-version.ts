/** What the client calls itself until packaged builds bring a version of their own. */
export const CLIENT_VERSION = '2.?.? DEV'

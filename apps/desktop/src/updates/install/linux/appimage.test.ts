/*
 * Checks where the AppImage of a version is downloaded from, and whether a client counts as
 * running from an AppImage, given its folder and the environment that is passed in.
 */
import { expect, test } from 'vitest'
import { Version } from '../../../application/version.ts'
import { isLinuxAppImageRuntime, linuxAppImageDownloadUrl } from './appimage.ts'

test.each([
  { version: new Version(2, 14, 1, 3), channel: 'beta', path: '2.14.1b-3/Brondal2-2.14.1-3-x64.AppImage' },
  { version: new Version(2, 14, 1), channel: 'release', path: '2.14.1/Brondal2-2.14.1-x64.AppImage' },
])('the AppImage of $version on $channel is at $path', ({ version, channel, path }) => {
  // The domain comes from the product's settings, so only the scheme and the end of the address
  // are compared.
  expect(linuxAppImageDownloadUrl({ version, channel })).toMatch(
    new RegExp(`^https://.+/client2/linux/${path}$`),
  )
})

const APPIMAGE = '/home/ada/Brondal2.AppImage'
// The folder in `APPDIR` decides where the path has no `.mount_` part, as with /tmp/own/usr.
// `APPIMAGE` alone is not enough, since child processes inherit it, and a blank one counts as
// unset.
test.each([
  { env: { APPIMAGE }, root: '/tmp/.mount_Bro1', isOne: true },
  { env: { APPIMAGE, APPDIR: '/tmp/own' }, root: '/tmp/own/usr', isOne: true },
  // Another AppImage has started this client.
  { env: { APPIMAGE, APPDIR: '/tmp/.mount_Oth' }, root: '/opt/brondal2', isOne: false },
  { env: { APPIMAGE: ' ' }, root: '/tmp/.mount_Bro1', isOne: false },
])('with $env, a client in $root runs from an AppImage: $isOne', ({ env, root, isOne }) => {
  expect(isLinuxAppImageRuntime(root, env)).toBe(isOne)
})

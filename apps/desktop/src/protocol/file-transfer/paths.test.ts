import { expect, test } from 'vitest'
import { resolveFileTransferArgsForChannel, withoutTrailingSlash, withTrailingSlash } from './paths.ts'

test.each([
  { directory: 'docs', file: 'a.txt', path: '/docs', name: 'a.txt', fullPath: '/docs/a.txt' },
  { directory: ' ', file: 'a.txt', path: '/', name: 'a.txt', fullPath: '/a.txt' },
  { directory: '/docs', file: '/other/a.txt', path: '/other', name: 'a.txt', fullPath: '/other/a.txt' },
  { directory: '\\docs\\\\sub\\', path: '/docs/sub', name: '', fullPath: '/docs/sub/' },
  { directory: '', path: '/', name: '', fullPath: '/' },
  { directory: '/icon_-12', path: '', name: '/icon_-12', fullPath: '/icon_-12' },
  { directory: '', file: 'ICON_7', path: '', name: '/ICON_7', fullPath: '/ICON_7' },
  { directory: '/avatar_abc', path: '', name: '/avatar_abc', fullPath: '/avatar_abc' },
  { directory: '/icon_12.png', path: '/', name: 'icon_12.png', fullPath: '/icon_12.png' },
  { directory: '/avatar', path: '/', name: 'avatar', fullPath: '/avatar' },
  { directory: '/avatar', channel: 0n, path: '', name: '/avatar', fullPath: '/avatar' },
])(
  '"$directory" and "$file" in channel $channel name $path, $name',
  ({ directory, file, channel = 5n, ...args }) => {
    expect(resolveFileTransferArgsForChannel(channel, directory, file)).toEqual(args)
  },
)

test('a directory is written with or without its last slash', () => {
  expect([' \\a//b/ ', '/', ''].map(withoutTrailingSlash)).toEqual(['/a/b', '/', '/'])
  expect([' \\a//b/ ', '/', 'a'].map(withTrailingSlash)).toEqual(['/a/b/', '/', '/a/'])
})

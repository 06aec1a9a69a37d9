import { expect, test } from 'vitest'
import { isOwnedInstallRoot, resolveSafeInstallTarget } from './owned-root.ts'

const env = { home: 'C:\\Users\\Brondal 2', programFiles: ['C:\\Program Files'] }
/** Everywhere. */
const client = (path: string) => path.endsWith('\\Brondal 2.exe')
const former = (path: string) => path.endsWith('\\Quorvelle 2.exe')
const nothing = () => false

test.each([
  { dir: 'C:\\Program Files\\Brondal 2', holds: client, isOwned: true },
  { dir: ' d:/games//QUORVELLE 2/ ', holds: former, isOwned: true },
  { dir: 'C:\\Program Files\\Brondal 2', holds: nothing, isOwned: false },
  { dir: 'C:\\Program Files\\Brondal 2 (old)', holds: client, isOwned: false },
  { dir: 'C:\\Program Files\\', holds: client, isOwned: false },
  { dir: 'c:\\users\\brondal 2\\', holds: client, isOwned: false },
  { dir: '\\\\server\\Brondal 2', holds: client, isOwned: false },
  { dir: 'D:', holds: client, isOwned: false },
  { dir: ' ', holds: client, isOwned: false },
])('"$dir" belongs to the client alone: $isOwned', ({ dir, holds, isOwned }) => {
  expect(isOwnedInstallRoot(dir, holds, env)).toBe(isOwned)
})

test('a setup program gets a folder of its own in a foreign one', () => {
  for (const root of ['D:\\Tools', 'D:\\Tools\\'])
    expect(resolveSafeInstallTarget(root, client, env).target).toBe('D:\\Tools\\Brondal 2')
})

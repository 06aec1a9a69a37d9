import { cp, mkdir, mkdtemp, readdir, readFile, rm, symlink, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { copyFolder, replaceFolder } from './folders.ts'

test('a folder is copied with all that is in it, but no link is followed', async () => {
  const root = await prepare({
    'pack/ding.wav': 'ding',
    'pack/deep/dong.wav': 'dong',
    'private/key': 'secret',
  })
  await symlink(join(root, 'private'), join(root, 'pack/link'))
  await copyFolder(join(root, 'pack'), join(root, 'copy'))
  expect((await readdir(join(root, 'copy'), { recursive: true })).sort()).toEqual([
    'deep',
    'deep/dong.wav',
    'ding.wav',
  ])
})

test.each([
  { what: 'too many files', limits: { mostFiles: 1 }, refusal: 'folder.tooManyFiles' },
  { what: 'too much', limits: { mostBytes: 7 }, refusal: 'folder.tooLarge' },
  { what: 'the folder for the copy', to: 'pack/packs/copy', refusal: 'folder.holdsTarget' },
])('a folder that holds $what is refused before anything is copied', async ({ limits, to, refusal }) => {
  const root = await prepare({ 'pack/ding.wav': 'ding', 'pack/dong.wav': 'dong' })
  await expect(copyFolder(join(root, 'pack'), join(root, to ?? 'copy'), limits)).rejects.toMatchObject({
    key: refusal,
  })
  expect((await readdir(root, { recursive: true })).sort()).toEqual([
    'pack',
    'pack/ding.wav',
    'pack/dong.wav',
  ])
})

test('a new folder takes the place of the old one, which comes back when that fails', async () => {
  const root = await prepare({ 'pack/version': '1', 'fresh/version': '2' })
  const [fresh, place] = [join(root, 'fresh'), join(root, 'pack')]
  await cp(fresh, join(root, 'kept'), { recursive: true })
  await replaceFolder(fresh, place)
  expect(await readFile(join(place, 'version'), 'utf8')).toBe('2')
  await expect(replaceFolder(fresh, place)).rejects.toThrow('ENOENT')
  expect(await readFile(join(place, 'version'), 'utf8')).toBe('2')
  await replaceFolder(join(root, 'kept'), join(root, 'new'))
  expect((await readdir(root)).sort()).toEqual(['new', 'pack'])
})

async function prepare(files: Record<string, string>): Promise<string> {
  const root = await mkdtemp(join(tmpdir(), 'folders-'))
  onTestFinished(() => rm(root, { recursive: true }))
  for (const [path, text] of Object.entries(files)) {
    await mkdir(join(root, path, '..'), { recursive: true })
    await writeFile(join(root, path), text)
  }
  return root
}

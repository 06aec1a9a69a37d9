/*
 * Builds small zip and tar archives in memory, spoils some of them byte by byte, and unpacks each
 * from a temporary folder. Good ones must give the same tree whatever their format, and bad ones
 * must fail with a certain key and leave only the archive itself.
 */
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { buffer } from 'node:stream/consumers'
import { create, WriteEntry } from 'tar'
import { expect, onTestFinished, test } from 'vitest'
import { ZipFile } from 'yazl'
import { unpackArchive } from './archive.ts'

/**
 * The Unix mode of a symbolic link. In a zip, the content of such an entry is the link's target.
 */
const LINK = 0o120_777

const zip = (fill: (file: ZipFile) => void) => {
  const file = new ZipFile()
  fill(file)
  file.end()
  return buffer(file.outputStream)
}
const pack = zip((file) => {
  file.addBuffer(Buffer.from('ding'), 'bells/sounds/ding.wav')
  file.addEmptyDirectory('bells/empty')
  file.addBuffer(Buffer.from('/etc/passwd'), 'bells/link', { mode: LINK })
})
const tar = (gzip: boolean, ...entries: WriteEntry[]) =>
  buffer(create({ gzip, preservePaths: true }, entries))
const tarred = [
  new WriteEntry({ path: './bells/sounds/ding.wav' }, 'ding'),
  new WriteEntry({ path: 'bells/empty', type: 'Directory' }),
  new WriteEntry({ path: 'bells/link', type: 'SymbolicLink', linkpath: '/etc/passwd' }),
]
const changed = async (archive: Promise<Buffer>, change: (bytes: Buffer) => void) => {
  // Several cases share the bytes of `pack`, so each change is made to a copy.
  const bytes = Buffer.from(await archive)
  change(bytes)
  return bytes
}

test.each([
  { name: 'zip', archive: pack },
  { name: 'tar', archive: tar(false, ...tarred) },
  { name: 'tar.gz', archive: tar(true, ...tarred) },
])('a $name archive is unpacked without its links, whatever its name', async ({ archive }) => {
  const { folder, unpack } = await prepare(await archive)
  await unpack()
  expect((await readdir(folder, { recursive: true })).sort()).toEqual([
    'bells',
    'bells/empty',
    'bells/sounds',
    'bells/sounds/ding.wav',
  ])
  expect(await readFile(join(folder, 'bells/sounds/ding.wav'), 'utf8')).toBe('ding')
})

// Half a zip lacks the directory at its end, and half a tar stops at byte 3,000, inside a file of
// 5,000. "More than fits" only claims to: its central header gives 2 GiB as the unpacked size,
// above the limit of 1 GB.
test.each([
  { what: 'a web page', archive: '\n<!DOCTYPE html><title>Login</title>', refusal: 'archive.isPage' },
  { what: 'an empty file', archive: '', refusal: 'archive.unreadable' },
  { what: 'a text', archive: 'x'.repeat(2_000), refusal: 'archive.unreadable' },
  { what: 'half a zip', archive: pack.then((all) => all.subarray(0, 200)), refusal: 'archive.unreadable' },
  {
    what: 'half a tar',
    archive: tar(false, new WriteEntry({ path: 'long' }, 'x'.repeat(5_000))).then((all) =>
      all.subarray(0, 3_000),
    ),
    refusal: 'archive.unreadable',
  },
  {
    what: 'a zip with a password',
    archive: changed(pack, (bytes) => {
      // Bit 0 of the flags marks an entry as encrypted. They lie at byte 6 of the local header and
      // at byte 8 of the central one.
      for (const [start, flags] of [
        ['PK\x03\x04', 6],
        ['PK\x01\x02', 8],
      ] as const)
        bytes[bytes.indexOf(start) + flags]! |= 1
    }),
    refusal: 'archive.hasPassword',
  },
  {
    what: 'a zip that leads out of its folder',
    archive: changed(
      zip((file) => file.addBuffer(Buffer.from('!'), 'aa/out')),
      (bytes) => {
        // "../" is as long as "aa/", so all lengths and offsets in the zip stay right. The loop
        // ends once both headers say "../out".
        for (let at = bytes.indexOf('aa/'); at >= 0; at = bytes.indexOf('aa/')) bytes.write('../', at)
      },
    ),
    refusal: 'archive.unreadable',
  },
  {
    what: 'a tar that leads out of its folder',
    archive: tar(false, new WriteEntry({ path: 'a/../../out' }, '!')),
    refusal: 'archive.unreadable',
  },
  {
    what: 'more than fits',
    archive: changed(pack, (bytes) => void bytes.writeUInt32LE(2 ** 31, bytes.indexOf('PK\x01\x02') + 24)),
    refusal: 'archive.tooLarge',
  },
])('$what is refused in words, and leaves nothing behind', async ({ archive, refusal }) => {
  const { root, unpack } = await prepare(await archive)
  await expect(unpack()).rejects.toMatchObject({ key: refusal })
  // An entry that escaped from "unpacked" would appear here as "out", next to the archive.
  expect(await readdir(root)).toEqual(['archive.zip'])
})

async function prepare(archive: Buffer | string) {
  const root = await mkdtemp(join(tmpdir(), 'archive-'))
  onTestFinished(() => rm(root, { recursive: true }))
  // Tars get the name archive.zip too, so the format has to be found from the content. The target
  // folder is not made here.
  const [path, folder] = [join(root, 'archive.zip'), join(root, 'unpacked')]
  await writeFile(path, archive)
  return { root, folder, unpack: () => unpackArchive(path, folder) }
}

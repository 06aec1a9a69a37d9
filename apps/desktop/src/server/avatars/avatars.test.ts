import { createHash } from 'node:crypto'
import { mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { soon } from '@brondal/shared/testing/soon.ts'
import sharp from 'sharp'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import type { TestSession } from '../../session/test-session.ts'
import { getUserInfo } from '../info-panel/side-panel.ts'
import { openServerOperations, openTestServer, type TestServer } from '../testing.ts'
import { deleteOwnAvatar, resolveAvatar, uploadOwnAvatar } from './avatars.ts'
import { shrinkImage } from './shrink.ts'

let folder: string
beforeEach(() => {
  for (const method of ['info', 'warn'] as const) vi.spyOn(console, method).mockReturnValue()
  folder = mkdtempSync(join(tmpdir(), 'avatars-'))
})
afterEach(() => {
  rmSync(folder, { recursive: true })
  vi.restoreAllMocks()
})

const RED = { r: 255, g: 0, b: 0 }
const draw = (width: number, height: number) =>
  sharp({ create: { width, height, channels: 3, background: RED } }).png()

describe('on a server', () => {
  let server: TestServer
  let ada: TestSession
  let bert: TestSession

  beforeEach(async () => {
    server = await openTestServer()
    ada = await server.enter('Ada')
    bert = await server.enter('Bert')
  })
  afterEach(() => server.close())

  test('a guest gives himself a face, and everybody sees it until he takes it off', async () => {
    const seen = () => getUserInfo(ada.session, `u-${bert.service.ownClientId()}`)!
    const look = (avatarHash = seen().avatarHash) =>
      resolveAvatar(ada.session, { uniqueId: seen().uniqueId!, avatarHash })
    await soon(async () => expect(await look()).toEqual({ status: 'empty' }))

    const photo = join(folder, 'photo.png')
    await draw(1000, 500).toFile(photo)
    const { avatarHash, avatarUrl } = await uploadOwnAvatar(bert.session, photo)
    await soon(() => expect(seen()).toMatchObject({ avatarHash }))
    expect(await look()).toEqual({ status: 'loaded', url: avatarUrl })
    const data = Buffer.from(avatarUrl.replace('data:image/jpeg;base64,', ''), 'base64')
    expect(createHash('md5').update(data).digest('hex')).toBe(avatarHash)
    expect(await sharp(data).metadata()).toMatchObject({ format: 'jpeg', width: 320, height: 160 })

    await deleteOwnAvatar(bert.session)
    expect(await look(avatarHash)).toMatchObject({ status: 'error' })
    await soon(() => expect(seen().avatarHash).toBeUndefined())
    expect(bert.log.slice(-2)).toEqual(['Avatar hochgeladen', 'Avatar entfernt'])
  })
})

test('an avatar as large as a film is refused before any of it is fetched', async () => {
  const { session, model } = openServerOperations()
  const asked: string[] = []
  const downloadFileData = vi.fn()
  Object.assign(model.client!, {
    downloadFileData,
    async fileTransferInitDownload(_channel: bigint, name: string) {
      asked.push(name)
      return { host: '', size: 4_194_305n }
    },
  })
  const ask = (uniqueId: string) => resolveAvatar(session, { uniqueId, avatarHash: 'a' })
  expect(await ask(' ')).toEqual({ status: 'empty' })
  expect(await ask('ab+/')).toEqual({
    status: 'error',
    errorMessage: 'Der Avatar ist mit 4.00 MiB zu groß, um ihn zu laden.',
  })
  expect([asked, downloadFileData.mock.calls]).toEqual([['/avatar_gjlplp'], []])
})

describe('what people choose as their avatar', () => {
  const MIB = 1024 * 1024

  /** A file of so many bytes that is no image. */
  function film(bytes: number): string {
    const path = join(folder, 'film.mp4')
    writeFileSync(path, 'film')
    truncateSync(path, bytes)
    return path
  }

  /** What reaches a server that allows so many bytes. */
  async function sent(path: string, allowed?: number): Promise<number> {
    const { session, model } = openServerOperations()
    if (allowed !== undefined) model.neededPermissionsByName.set('i_client_max_avatar_filesize', allowed)
    const fileTransferInitUpload = vi.fn(async () => ({ host: '' }))
    Object.assign(model.client!, {
      fileTransferInitUpload,
      getResolvedHost: () => 'voice.example',
      uploadFileData: async () => {},
    })
    await uploadOwnAvatar(session, path)
    return (fileTransferInitUpload.mock.calls as unknown[][])[0]![3] as number
  }

  test.each([
    { allowed: undefined, bytes: 200_000 },
    { allowed: -1, bytes: MIB },
    { allowed: 5_000_000, bytes: MIB },
    { allowed: 1000, bytes: 1000 },
  ])('may have $bytes bytes where the server allows $allowed', async ({ allowed, bytes }) => {
    expect(await sent(film(bytes), allowed)).toBe(bytes)
    await expect(sent(film(bytes + 1), allowed)).rejects.toThrow('Avatar zu groß: nach Skalierung')
  })

  test('is refused in words', async () => {
    await expect(sent(film(1), 0)).rejects.toThrow('i_client_max_avatar_filesize ist 0')
    await expect(sent(film(0))).rejects.toThrow('Datei ist leer')
    await expect(sent(join(folder, 'gone.png'))).rejects.toThrow('Die Datei ist nicht mehr da.')
  })
})

test.each([
  { image: 'a small one', draw: () => draw(100, 50), size: [100, 50], colour: RED },
  { image: 'a tiny one', draw: () => draw(16, 16), size: [16, 16], colour: RED },
  {
    image: 'one that a phone took upright',
    draw: () => draw(400, 300).withMetadata({ orientation: 6 }),
    size: [240, 320],
    colour: RED,
  },
  {
    image: 'a transparent one',
    draw: () => draw(50, 50).ensureAlpha(0),
    size: [50, 50],
    colour: { r: 255, g: 255, b: 255 },
  },
])('$image comes out as it looks', async ({ draw, size, colour }) => {
  const path = join(folder, 'image.png')
  await draw().toFile(path)
  const shrunk = (await shrinkImage(path, 10_000))!
  const [{ width, height }, { dominant }] = await Promise.all([
    sharp(shrunk).metadata(),
    sharp(shrunk).stats(),
  ])
  expect([width, height]).toEqual(size)
  for (const part of ['r', 'g', 'b'] as const)
    expect(Math.abs(dominant[part] - colour[part])).toBeLessThan(16)
})

test('an image gets worse before it gets smaller, and as small as it must', async () => {
  const path = join(folder, 'noise.png')
  const noise = Buffer.from(Array.from({ length: 400 * 300 * 3 }, (_, index) => (index * index) % 251))
  await sharp(noise, { raw: { width: 400, height: 300, channels: 3 } }).toFile(path)
  const widths = []
  for (const mostBytes of [60_000, 20_000, 3_000, 100]) {
    const shrunk = (await shrinkImage(path, mostBytes))!
    widths.push((await sharp(shrunk).metadata()).width)
    expect(shrunk.length <= mostBytes).toBe(mostBytes > 100)
  }
  expect(widths).toEqual([320, 320, 135, 56])
})

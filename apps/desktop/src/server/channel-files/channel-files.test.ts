import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import {
  appendFileSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { type AddressInfo, createServer, type Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { soon } from '@brondal/shared/testing/soon.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestServer, type TestServer } from '../testing.ts'
import { createChannelFolder, deleteChannelFile, renameChannelFile } from './changes.ts'
import { listChannelFiles } from './listing.ts'
import { noteName } from './place.ts'
import { downloadChannelFile, uploadChannelFile } from './transfers.ts'

type Person = Awaited<ReturnType<typeof enter>>

const root = { channelId: 'ch-1', path: '/' }
let folder: string
let server: TestServer
let ada: Person
/** A guest. */
let bert: Person

beforeEach(async () => {
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue()
  folder = mkdtempSync(join(tmpdir(), 'channel-files-'))
  server = await openTestServer()
  ada = await enter('Ada')
  bert = await enter('Bert')
})
afterEach(async () => {
  await server.close()
  rmSync(folder, { recursive: true })
  vi.restoreAllMocks()
})

async function enter(nickname: string) {
  const opened = await server.enter(nickname)
  const { session, sent } = opened
  return {
    ...opened,
    upload: (name: string, place = root, overwrite = false) =>
      uploadChannelFile(session, { ...place, sourcePath: join(folder, name), overwrite }),
    download: (name: string, place = root) =>
      downloadChannelFile(session, { ...place, name, destinationPath: join(folder, name) }),
    names: async (place = root) => (await listChannelFiles(session, place)).map(({ name }) => name).sort(),
    progress: () => sent('connection.fileTransferProgressed'),
  }
}

function write(name: string, data: Buffer | string = name): Buffer {
  writeFileSync(join(folder, name), data)
  return Buffer.from(data)
}

test('a file goes up and comes down again, byte for byte, and everybody can see how far it is', async () => {
  const film = write('Der Film.bin', randomBytes(8_000_000))
  await createChannelFolder(bert.session, { ...root, name: ' Fil/me ' })
  const films = { ...root, path: '//Filme/' }
  // Somebody still writes to it.
  const client = bert.service.requireConnectedClient()
  const { fileTransferInitUpload } = client
  Object.assign(client, {
    fileTransferInitUpload(...asked: Parameters<typeof fileTransferInitUpload>) {
      appendFileSync(join(folder, 'Der Film.bin'), 'more')
      return fileTransferInitUpload(...asked)
    },
  })
  await bert.upload('Der Film.bin', films)
  const about = { id: 1, direction: 'upload', name: 'Der Film.bin', path: '/Filme/Der Film.bin' }
  expect(bert.progress().at(0)).toMatchObject({ ...about, bytesTransferred: 0, percent: 0 })
  expect(bert.progress().at(-1)).toMatchObject({
    ...{ ...about, bytesTransferred: film.length, totalBytes: film.length, percent: 100 },
    status: 'finished',
  })

  expect(await listChannelFiles(ada.session, films)).toEqual([
    { name: 'Der Film.bin', type: 'file', size: film.length, path: '/Filme', datetime: expect.any(Number) },
  ])
  await ada.download('Der Film.bin', films)
  expect(readFileSync(join(folder, 'Der Film.bin')).equals(film)).toBe(true)
  expect(readdirSync(folder)).toEqual(['Der Film.bin'])
  expect(ada.log.at(-1)).toBe('Datei „Der Film.bin“ heruntergeladen')
})

test('a guest with many files waits until the server has time, and is not banned', async () => {
  const names = Array.from({ length: 60 }, (_, index) => `${index}.txt`)
  for (const name of names) write(name)
  await ada.service
    .requireConnectedClient()
    .execCommand('serveredit', { virtualserver_antiflood_points_needed_command_block: 30 })
  await Promise.all(names.map((name) => bert.upload(name)))
  expect(await bert.names()).toEqual([...names].sort())
  expect(bert.session.model.state).toBe('connected')
  expect(bert.log.filter((line) => line.includes('hochgeladen'))).toEqual(['60 Dateien hochgeladen'])
})

test('many files that fail for one reason are one line, beside those that arrive', async () => {
  write('song.mp3')
  await Promise.allSettled(['a', 'song.mp3', 'b'].map((name) => bert.upload(name)))
  expect(bert.log.slice(-2)).toEqual([
    'Upload fehlgeschlagen (2 Dateien): Die Datei ist nicht mehr da.',
    'Datei „song.mp3“ hochgeladen',
  ])
})

test('a file makes way only for those who mean to replace it, and may', async () => {
  const cara = await enter('Cara')
  write('song.mp3', 'Bert')
  await bert.upload('song.mp3')
  await expect(bert.upload('song.mp3')).rejects.toThrow('Eine Datei mit diesem Namen gibt es schon')
  write('song.mp3', 'Bert again')
  await bert.upload('song.mp3', root, true)
  write('song.mp3', 'Cara')
  const reason = 'Gib deiner Datei einen anderen Namen: Diese hat jemand anders hochgeladen'
  await expect(cara.upload('song.mp3', root, true)).rejects.toThrow(`${reason} (song.mp3)`)
  expect(cara.log.at(-1)).toBe(`Upload fehlgeschlagen (song.mp3): ${reason}`)
  await ada.download('song.mp3')
  expect(readFileSync(join(folder, 'song.mp3'), 'utf8')).toBe('Bert again')
})

test('a new version takes the place of the file that people see, whatever the server calls that one', async () => {
  const [shown, told] = ['caf\u00e9.txt', 'cafe\u0301.txt']
  write(shown)
  const fileTransferInitUpload = vi.fn().mockRejectedValue(new Error('enough'))
  Object.assign(bert.service.requireConnectedClient(), { fileTransferInitUpload })
  for (const name of [told, shown]) {
    noteName(bert.session, { channelId: 1n, folder: '/' }, shown, name)
    await expect(bert.upload(shown, root, true)).rejects.toThrow('enough')
    expect(fileTransferInitUpload.mock.lastCall).toContain(name)
  }
})

test.each([
  { what: 'a file without content', name: 'empty', says: 'Datei ist leer' },
  { what: 'a folder', name: 'folder', says: 'Das ist keine Datei' },
  { what: 'a file that has gone', name: 'gone', says: 'Die Datei ist nicht mehr da.' },
])('$what is refused before the server hears of it', async ({ name, says }) => {
  write('empty', '')
  mkdirSync(join(folder, 'folder'))
  await expect(bert.upload(name)).rejects.toThrow(says)
  expect([bert.progress(), bert.log.at(-1)]).toEqual([[], `Upload fehlgeschlagen (${name}): ${says}`])
})

const filesLeft = () => readdirSync(folder).map((name) => [name, readFileSync(join(folder, name), 'utf8')])

/** Bert has an older copy of a film, and has got half of the new one. The rest comes with `goOn`. */
async function beginDownload() {
  write('film', 'older')
  const got = Promise.withResolvers<Socket>()
  const files = createServer((socket) => {
    socket.on('error', () => {}).once('data', () => socket.write('ne', () => got.resolve(socket)))
  })
  files.listen(0, '127.0.0.1')
  await once(files, 'listening')
  const { port } = files.address() as AddressInfo
  const prepared = { host: '', port, fileTransferKey: 'key', size: 3n }
  Object.assign(bert.service.requireConnectedClient(), { fileTransferInitDownload: async () => prepared })
  const download = bert.download('film')
  download.catch(() => {})
  const socket = await got.promise
  files.close()
  await soon(() => expect(filesLeft()).toHaveLength(2))
  return { download, goOn: () => socket.end('w'), breakOff: () => socket.resetAndDestroy() }
}

test('what breaks off says so, and leaves the older file as it was', async () => {
  const { download, breakOff } = await beginDownload()
  breakOff()
  const error = 'Die Dateiübertragung ist abgebrochen. Versuche es noch einmal.'
  await expect(download).rejects.toThrow(error)
  expect(bert.progress().at(-1)).toMatchObject({ status: 'error', error })
  expect(filesLeft()).toEqual([['film', 'older']])
})

test('a transfer outlasts a lost connection, but not the end of its tab', async () => {
  const first = await beginDownload()
  server.scene.dropLink(bert.service.ownClientId())
  await soon(() => expect(bert.session.model.state).toBe('reconnecting'))
  first.goOn()
  await first.download
  expect(filesLeft()).toEqual([['film', 'new']])

  await bert.service.disconnect()
  bert = await enter('Bert')
  const second = await beginDownload()
  server.scene.dropLink(bert.service.ownClientId())
  await soon(() => expect(bert.session.model.state).toBe('reconnecting'))
  await bert.service.disconnect()
  await expect(second.download).rejects.toThrow('Verbindung getrennt')
  expect(filesLeft()).toEqual([['film', 'older']])
})

test('names stay names', async () => {
  write('song.mp3')
  await bert.upload('song.mp3')
  await expect(
    renameChannelFile(ada.session, { ...root, name: 'song.mp3', newName: ' ../ ' }),
  ).rejects.toThrow('Ungültiger Name')
  await renameChannelFile(ada.session, { ...root, name: 'song.mp3', newName: ' a/b ' })
  expect(await bert.names()).toEqual(['ab'])
  await deleteChannelFile(ada.session, { ...root, name: 'ab' })
  expect(await bert.names()).toEqual([])
  await expect(createChannelFolder(ada.session, { ...root, name: '..' })).rejects.toThrow(
    'Ungültiger Ordnername',
  )
  await expect(bert.names({ ...root, channelId: 'u-1' })).rejects.toThrow('Ungültiger Channel')
})

import { createHash, generateKeyPairSync } from 'node:crypto'
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { buffer } from 'node:stream/consumers'
import type { EventChannel } from '@brondal/shared/messages/index.ts'
import { soon } from '@brondal/shared/testing/soon.ts'
import { dialog } from '@brondal/shell/index.ts'
import { create } from 'tar'
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { Version } from '../application/version.ts'
import { UpdatePreferencesService } from '../preferences/updates.ts'
import { broadcast } from '../windows/broadcast.ts'
import { ClientUpdater } from './client-updater.ts'
import { UpdateFlow } from './flow.ts'
import { runInstall } from './install/run-install.ts'
import { signPackage } from './maker-signature.ts'

vi.mock('../windows/broadcast.ts')
vi.mock('./install/run-install.ts')

const { privateKey, publicKey } = generateKeyPairSync('ed25519')
const makerKey = publicKey.export({ type: 'spki', format: 'pem' }).toString()
const { platform, arch } = process
const version = { major: 2, minor: 0, patch: 1, build: 0, timestamp: 7 }

let folder: string
let client: Buffer
let offered: Buffer
let tellBuilds: (response: ServerResponse) => unknown
let sendPackage: (response: ServerResponse) => unknown
const server = createServer(({ url = '' }, response) =>
  url.includes('type=update-info') ? tellBuilds(response) : sendPackage(response),
)

beforeAll(async () => {
  vi.spyOn(console, 'info').mockReturnValue()
  vi.spyOn(console, 'warn').mockReturnValue()
  folder = mkdtempSync(join(tmpdir(), 'update-flow-'))
  vi.stubEnv('TMPDIR', folder)
  client = await pack('linux-unpacked', 'brondal2')
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  vi.stubEnv('BRONDAL_COMMUNITY_URL', `http://127.0.0.1:${(server.address() as AddressInfo).port}`)
})
afterAll(() => {
  vi.unstubAllEnvs()
  server.close()
  rmSync(folder, { recursive: true })
})
beforeEach(() => {
  vi.mocked(broadcast).mockClear()
  vi.mocked(runInstall).mockReset()
  offered = client
  tellBuilds = (response) => response.end(JSON.stringify({ success: true, release: [entry()] }))
  sendPackage = (response) => response.end(offered)
})

/** A client that is no more than its program and some resources. */
async function pack(name: string, program: string): Promise<Buffer> {
  const root = join(folder, program)
  mkdirSync(join(root, name, 'resources'), { recursive: true })
  writeFileSync(join(root, name, program), '')
  const archive = await buffer(create({ gzip: true, cwd: root }, [name]))
  rmSync(root, { recursive: true })
  return archive
}

function entry(key = privateKey) {
  const sha256 = createHash('sha256').update(offered).digest('hex')
  const signed = { version: new Version(2, 0, 1, 0, 7), platform, arch, sha256 }
  return { version, platform, arch, sha256, signature: signPackage(key, signed) }
}

function open(currentVersion = new Version(2, 0, 0)) {
  const preferences = new UpdatePreferencesService(folder)
  const getChannel = () => preferences.getChannel()
  const updater = new ClientUpdater({ currentVersion, getChannel, cacheDirectory: folder, makerKey })
  const surroundings = { mayEnd: async () => true, exitForUpdate: async () => {} }
  return new UpdateFlow({ updater, preferences, surroundings })
}

const told = (event: EventChannel) =>
  vi.mocked(broadcast).mock.calls.flatMap(([name, payload]) => (name === event ? [payload] : []))
const left = () => readdirSync(folder, { recursive: true }).filter((name) => name !== 'app_versions')

test('a new version is told of, loaded and handed to its installer, once', async () => {
  // Many servers say that of every file that is packed, whatever they were asked for.
  sendPackage = (response) => response.setHeader('Content-Encoding', 'gzip').end(client)
  const flow = open()
  expect(await flow.refreshUpdaterStatus()).toMatchObject({ phase: 'available', latestVersion: '2.0.1' })
  const installing = Promise.withResolvers<void>()
  vi.mocked(runInstall).mockReturnValue(installing.promise)
  const updated = flow.downloadUpdate()
  await expect(flow.downloadUpdate()).rejects.toThrow('Ein Update läuft bereits.')
  await expect(flow.setUpdateChannel('beta')).rejects.toThrow('Ein Update läuft bereits.')
  await soon(() => expect(runInstall).toHaveBeenCalledOnce())

  // Whoever opens the window now sees how far it is.
  expect(await flow.refreshUpdaterStatus()).toMatchObject({ phase: 'installing' })
  installing.resolve()
  expect(await updated).toMatchObject({ version: '2.0.1', installerType: 'folder-update' })
  const phases = told('updater.statusChanged').map((status) => Object(status).phase)
  // In the end, people have decided to stay.
  expect(phases).toEqual(['checking', 'available', 'downloading', 'installing', 'installing', 'available'])
  const progress = told('updater.progressed').map((event) => Object(event).progress as number)
  expect(progress).toEqual(progress.toSorted((a, b) => a - b))
  expect(progress.at(-1)).toBe(1)
  rmSync(vi.mocked(runInstall).mock.calls[0]![0].updateSourceDirectory, { recursive: true })
})

test.each<{ what: string; comes(): unknown; words: string }>([
  {
    what: 'a server that is gone',
    comes: () => (sendPackage = (response) => response.destroy()),
    words: 'nicht erreichbar',
  },
  {
    what: 'nothing',
    comes: () => (sendPackage = (response) => response.writeHead(404).end()),
    words: 'Download fehlgeschlagen (404)',
  },
  {
    what: 'half a package',
    comes: () =>
      (sendPackage = (response) => {
        response.writeHead(200, { 'Content-Length': client.length })
        response.write(client.subarray(0, 50), () => response.destroy())
      }),
    words: `Download unvollständig (`,
  },
  {
    what: 'another package',
    comes: () => (sendPackage = (response) => response.end(client.subarray(1))),
    words: 'SHA-256-Prüfsumme stimmt nicht',
  },
  {
    what: 'a web page',
    comes: () => (sendPackage = (response) => response.end('\n<!DOCTYPE html>')),
    words: 'HTML statt eines Archivs',
  },
  {
    what: 'a package for Windows',
    comes: async () => (offered = await pack('win-unpacked', 'Brondal 2.exe')),
    words: 'anderes Betriebssystem',
  },
  {
    what: 'no package at all',
    comes: () => (offered = Buffer.from('a text')),
    words: 'kann nicht entpackt werden',
  },
])(
  'when $what comes, people read why, nothing is left behind, and the next try works',
  async ({ comes, words }) => {
    const flow = open()
    await comes()
    await expect(flow.downloadUpdate()).rejects.toThrow(words)
    expect(told('updater.failed')).toEqual([{ ok: false, error: expect.stringContaining(words) }])
    expect(told('updater.statusChanged').at(-1)).toMatchObject({ phase: 'error' })
    expect(runInstall).not.toHaveBeenCalled()
    expect(left()).toEqual([])

    offered = client
    sendPackage = (response) => response.end(client)
    await flow.refreshUpdaterStatus()
    await flow.downloadUpdate()
    const [[update] = []] = vi.mocked(runInstall).mock.calls
    rmSync(update!.updateSourceDirectory, { recursive: true })
  },
)

test.runIf(platform === 'linux')(
  'people load a new AppImage themselves, from the channel that has it',
  async () => {
    vi.stubEnv('APPIMAGE', '/home/ada/Brondal2.AppImage')
    vi.stubEnv('APPDIR', '/')
    onTestFinished(() => {
      vi.stubEnv('APPIMAGE', undefined)
    })
    vi.spyOn(dialog, 'showMessageBox').mockResolvedValue({ response: 1 })
    // Nothing is released yet.
    tellBuilds = (response) => response.end(JSON.stringify({ success: true, beta: [entry()] }))
    await expect(open().downloadUpdate()).rejects.toThrow('/2.0.1b/Brondal2-2.0.1-x64.AppImage')
    expect(runInstall).not.toHaveBeenCalled()
  },
)

test.each<{ what: string; running?: Version; comes?(): unknown; phase: string; words?: string }>([
  { what: 'a checkout', running: new Version(0, 0, 0), phase: 'unavailable', words: 'Entwicklungsbuilds' },
  { what: 'the newest client', running: new Version(2, 0, 1, 0, 7), phase: 'upToDate' },
  {
    what: 'a build of somebody else',
    comes: () => {
      const foreign = entry(generateKeyPairSync('ed25519').privateKey)
      tellBuilds = (response) => response.end(JSON.stringify({ success: true, release: [foreign] }))
    },
    phase: 'unavailable',
    words: 'Version 2.0.1 stammt nicht vom Hersteller',
  },
  {
    what: 'nothing for this computer',
    comes: () => (tellBuilds = (response) => response.end('{"success":true}')),
    phase: 'unavailable',
    words: 'Update gerade nicht möglich.',
  },
  {
    what: 'a broken service',
    comes: () => (tellBuilds = (response) => response.end('Hello')),
    phase: 'error',
    words: 'Update-Server nicht erreichbar.',
  },
])('with $what, people read why there is no update', async ({ running, comes, phase, words = '' }) => {
  const flow = open(running)
  comes?.()
  const { message = '', ...status } = await flow.refreshUpdaterStatus()
  expect(status).toMatchObject({ phase })
  expect(message).toContain(words)
  await expect(flow.downloadUpdate()).rejects.toThrow()
  expect(runInstall).not.toHaveBeenCalled()
})

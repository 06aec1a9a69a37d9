import { randomBytes } from 'node:crypto'
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { Readable } from 'node:stream'
import { setTimeout as delay } from 'node:timers/promises'
import { soon } from '@brondal/shared/testing/soon.ts'
import { startVoiceServer, type VoiceServer, type VoiceServerOptions } from '@brondal/voice-server/server.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { saveWholeFile } from '../files/whole-file.ts'
import { NativeProtocolClient } from './client.ts'
import type { NativeClientOptions } from './client-options.ts'
import { clientMoveCommand, clientPokeCommand, queryClientInfo, sendTextMessageCommand } from './commands.ts'
import { encodeTsPrivateKey } from './identity/tomcrypt-key.ts'
import { generateTsIdentity, TsIdentity } from './identity/ts-identity.ts'
import type { NotifyRow } from './rows.ts'

vi.mock('@brondal/voice-engine/devices/available.ts', () => ({ isAudioEngineAvailable: () => true }))

let server: VoiceServer
let clients: NativeProtocolClient[]

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue()
  clients = []
})
afterEach(async () => {
  await Promise.all(clients.map((client) => client.destroy()))
  await server.close()
  vi.restoreAllMocks()
  vi.unstubAllEnvs()
})

function newClient(nickname: string, options: NativeClientOptions = {}, identity = generateTsIdentity(8)) {
  const key = encodeTsPrivateKey(identity.privateKey)
  const client = new NativeProtocolClient(identity, `127.0.0.1:${server.port}`, nickname, options, key)
  clients.push(client)
  return client
}

async function join(...who: Parameters<typeof newClient>) {
  const client = newClient(...who)
  await client.connect()
  await client.waitConnected(AbortSignal.timeout(5_000))
  return client
}

/** Remembers all that a client's log gets to read. */
function listen() {
  const heard: { command: string; row: NotifyRow }[] = []
  const quiet = () => {}
  const debug = (_message: string, command: unknown, row: unknown) =>
    void heard.push({ command: command as string, row: row as NotifyRow })
  const rowsOf = (name: string) => heard.filter(({ command }) => command === name).map(({ row }) => row)
  return { rowsOf, logger: { debug, info: quiet, warn: quiet, error: quiet } }
}

test('two people see each other come, talk, move and go', async () => {
  server = await startVoiceServer()
  const happened: unknown[] = []
  const { logger, rowsOf } = listen()
  const ada = await join('Ada', { logger })
  ada
    .on('clientEnter', ({ id, nickname }) => happened.push(['enter', id, nickname]))
    .on('poked', ({ invokerID, message }) => happened.push(['poke', invokerID, message]))
    .on('clientMoved', ({ id, targetChannelID }) => happened.push(['move', id, targetChannelID]))
    .on('clientLeave', ({ id, reasonMsg }) => happened.push(['leave', id, reasonMsg]))
  await soon(() => expect(rowsOf('channellistfinished')).toHaveLength(1))
  const kitchen = rowsOf('channellist').find(({ channel_name }) => channel_name === 'Kitchen table')!
  const kitchenId = BigInt(kitchen.cid!)

  const bob = await join('Bob & Co')
  const text = 'Hello | \\ world\n&c.'
  await sendTextMessageCommand(bob, 3, 0, text)
  await clientPokeCommand(bob, ada.clientID(), text)
  await clientMoveCommand(ada, ada.clientID(), kitchenId, '')
  expect(ada.channelID()).toBe(kitchenId)
  await clientMoveCommand(bob, bob.clientID(), kitchenId, '')
  expect(await queryClientInfo(ada, bob.clientID())).toMatchObject({ client_nickname: 'Bob & Co' })
  await bob.disconnect('good night')

  const bobId = bob.clientID()
  await soon(() => expect(happened.at(-1)).toEqual(['leave', bobId, 'good night']))
  expect(happened).toEqual(
    expect.arrayContaining([
      ['enter', bobId, 'Bob & Co'],
      ['poke', bobId, text],
      ['move', ada.clientID(), kitchenId],
    ]),
  )
  expect(rowsOf('notifytextmessage')).toMatchObject([{ msg: text, invokername: 'Bob & Co' }])
})

test('only pages that play voices themselves get them, others hear who speaks', async () => {
  server = await startVoiceServer()
  const heard: unknown[] = []
  const listenAs = async (nickname: string) => {
    const client = await join(nickname)
    client
      .on('voiceHeard', (who) => heard.push([nickname, who]))
      .on('voiceData', ({ clientId, data }) => heard.push([nickname, clientId, Buffer.from(data).toString()]))
    return client
  }
  await listenAs('Ada')
  vi.stubEnv('BRD_VOICE', 'WebAudio')
  await listenAs('Bob')
  const eve = await join('Eve')
  for (let count = 0; count < 3; count++) eve.sendVoice(Buffer.from(`${count}`), 4)
  await soon(() => expect(heard).toHaveLength(4))
  expect(heard.toSorted()).toEqual([
    ['Ada', { clientId: eve.clientID(), isWhisper: false }],
    ['Bob', eve.clientID(), '0'],
    ['Bob', eve.clientID(), '1'],
    ['Bob', eve.clientID(), '2'],
  ])
})

test.each<{ when: string; server: VoiceServerOptions; key: string }>([
  { when: 'the password is wrong', server: { password: 'secret' }, key: 'serverError.wrongServerPassword' },
  { when: 'the server is full', server: { maxClients: 1 }, key: 'serverError.serverFull' },
])('nobody gets in when $when', async ({ server: options, key }) => {
  server = await startVoiceServer(options)
  await join('Ada', { serverPassword: options.password })
  await expect(join('Bob', { serverPassword: 'guess' })).rejects.toMatchObject({ key })
})

test('who is banned is thrown out, and finds the door closed', async () => {
  server = await startVoiceServer()
  const ada = await join('Ada')
  const identity = generateTsIdentity(8)
  const bob = await join('Bob', {}, identity)
  const thrownOut = new Promise((resolve) => bob.on('clientLeave', resolve))
  await ada.execCommand('banclient', { clid: bob.clientID(), time: 60, banreason: 'noise' })
  expect(await thrownOut).toMatchObject({ id: bob.clientID(), reasonID: 6, reasonMsg: 'noise' })
  await expect(join('Bob', {}, identity)).rejects.toThrow(
    /^Du bist von diesem Server gebannt \(noch \d+ Sekunden: noise\)$/,
  )
})

test('a server that wants a stronger identity says which level it takes', async () => {
  server = await startVoiceServer()
  const { privateKey } = generateTsIdentity(0)
  const offset = [0n, 1n, 2n].find((candidate) => new TsIdentity(privateKey, candidate).securityLevel() < 8)!
  await expect(join('Ada', {}, new TsIdentity(privateKey, offset))).rejects.toMatchObject({
    requiredSecurityLevel: 8,
  })
})

test('a text that no server takes stays here, and the connection goes on', async () => {
  server = await startVoiceServer()
  const ada = await join('Ada')
  const tooMuch = { client_away_message: 'x'.repeat(300_000) }
  await expect(ada.execCommand('clientupdate', tooMuch)).rejects.toThrow('zu viel Text auf einmal')
  await expect(ada.sendCommandNoWait('clientupdate', tooMuch)).rejects.toThrow('zu viel Text auf einmal')
  expect(await ada.execCommandWithResponse('whoami')).toMatchObject([{ client_nickname: 'Ada' }])
})

test('a lost connection is told once, and ends what still waits', async () => {
  server = await startVoiceServer()
  const ada = await join('Ada')
  const lost = vi.fn()
  ada.on('disconnected', lost)
  const unanswered = expect(ada.execCommandWithResponse('clientlist')).rejects.toThrow()
  await server.close()
  await unanswered
  await soon(() => expect(lost).toHaveBeenCalledTimes(1))
  expect(ada.status).toBe(0)
})

test('a file goes up and comes down intact, and one that is cut leaves nothing', async () => {
  server = await startVoiceServer()
  const ada = await join('Ada')
  const channel = ada.channelID()
  const host = ada.getResolvedHost()!
  const picture = randomBytes(16_000_000)
  const folder = await mkdtemp(path.join(tmpdir(), 'brondal-transfer-'))
  const copy = path.join(folder, 'copy.png')
  const upload = await ada.fileTransferInitUpload(channel, '/', '', picture.length, true, 'my picture.png')
  await ada.uploadFileData(host, upload, Readable.from([picture]))
  const download = () => ada.fileTransferInitDownload(channel, '/', '', 'my picture.png')
  const first = await download()
  await saveWholeFile(copy, (target) => ada.downloadFileData(host, first, target))
  expect((await readFile(copy)).equals(picture)).toBe(true)
  await rm(copy)

  const second = await download()
  const cutDownload = saveWholeFile(copy, (target) => {
    target.once('drain', server.scene.cutTransfers)
    return ada.downloadFileData(host, second, target)
  })
  await expect(cutDownload).rejects.toThrow()
  expect(await readdir(folder)).toEqual([])

  const doomed = await ada.fileTransferInitUpload(channel, '/', '', picture.length, true, 'other.png')
  async function* cutHalfway() {
    yield picture.subarray(0, 1000)
    await delay(100)
    server.scene.cutTransfers()
    yield picture.subarray(1000)
  }
  await expect(ada.uploadFileData(host, doomed, Readable.from(cutHalfway()))).rejects.toThrow()
  await expect(ada.fileTransferInitDownload(channel, '/', '', 'other.png')).rejects.toMatchObject({
    id: 2051,
  })
  await rm(folder, { recursive: true })
})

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

const join = (...who: Parameters<typeof newClient>) => enter(newClient(...who))

async function enter(client: NativeProtocolClient) {
  await client.connect()
  await client.waitConnected(AbortSignal.timeout(5_000))
  return client
}

/** Remembers all that the server says to a client. */
function listenTo(client: NativeProtocolClient) {
  const heard: { command: string; row: NotifyRow }[] = []
  client.on('commandReceived', (command, row) => heard.push({ command, row }))
  return (name: string) => heard.filter(({ command }) => command === name).map(({ row }) => row)
}

test('two people see each other come, talk, move and go', async () => {
  server = await startVoiceServer()
  const ada = newClient('Ada')
  const heard = listenTo(ada)
  await enter(ada)
  await soon(() => expect(heard('channellistfinished')).toHaveLength(1))
  const kitchen = heard('channellist').find(({ channel_name }) => channel_name === 'Kitchen table')!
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

  const [adaId, bobId] = [ada, bob].map((client) => String(client.clientID()))
  await soon(() =>
    expect(heard('notifyclientleftview').at(-1)).toMatchObject({ clid: bobId, reasonmsg: 'good night' }),
  )
  expect(heard('notifycliententerview').at(-1)).toMatchObject({ clid: bobId, client_nickname: 'Bob & Co' })
  expect(heard('notifytextmessage')).toMatchObject([{ msg: text, invokername: 'Bob & Co' }])
  expect(heard('notifyclientpoke')).toMatchObject([{ msg: text, invokerid: bobId }])
  expect(heard('notifyclientmoved')).toMatchObject([{ clid: adaId, ctid: kitchen.cid }])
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
  const heard = listenTo(bob)
  await ada.execCommand('banclient', { clid: bob.clientID(), time: 60, banreason: 'noise' })
  const clid = String(bob.clientID())
  await soon(() =>
    expect(heard('notifyclientleftview')).toMatchObject([{ clid, reasonid: '6', reasonmsg: 'noise' }]),
  )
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
  async function* cutOnTheWay() {
    for (let at = 0; at < picture.length; at += 1000) {
      yield picture.subarray(at, at + 1000)
      await delay(10)
      server.scene.cutTransfers()
    }
  }
  await expect(ada.uploadFileData(host, doomed, Readable.from(cutOnTheWay()))).rejects.toThrow()
  await expect(ada.fileTransferInitDownload(channel, '/', '', 'other.png')).rejects.toMatchObject({
    id: 2051,
  })
  await rm(folder, { recursive: true })
})

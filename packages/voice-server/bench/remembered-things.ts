import { connect } from 'node:net'
import { databaseIdOf, type TestClient } from '../src/testing/test-client.ts'

/** Something on a server that people change, and what they read of it afterwards. */
export type Thing = {
  read(client: TestClient): Promise<string>
  change(client: TestClient, value: string): Promise<unknown>
  /** What is not a text can only be there or not. */
  isText: boolean
}
type Row = Record<string, string>

const LOBBY = 2
const MEMBERS = 2
const LETTER = { cid: LOBBY, path: '/', name: 'letter' }

export const THINGS: Record<string, Thing> = {
  topic: text(
    async (client) => (await find(client, 'channellist', ({ cid }) => cid === String(LOBBY)))!.channel_topic!,
    (client, channel_topic) => client.ask('channeledit', { cid: LOBBY, channel_topic }),
  ),
  message: text(
    async (client) => (await rowsOf(client, 'conversationhistory', { cid: 0 })).at(-1)?.msg ?? '',
    (client, msg) => client.ask('sendtextmessage', { targetmode: 3, target: 0, msg }),
  ),
  file: text(download, upload),

  channel: listed(
    (client) => find(client, 'channellist', ({ channel_name }) => channel_name === 'Attic'),
    (client) => client.ask('channelcreate', { channel_name: 'Attic', channel_flag_permanent: 1 }),
    (client, { cid }) => client.ask('channeldelete', { cid: cid! }),
  ),
  ban: listed(
    (client) => find(client, 'banlist', ({ uid }) => uid === 'eve'),
    (client) => client.ask('banadd', { uid: 'eve', time: 0 }),
    (client, { banid }) => client.ask('bandel', { banid: banid! }),
  ),
  'privilege key': listed(
    (client) => find(client, 'tokenlist', ({ token_description }) => token_description === 'for Bob'),
    (client) =>
      client.ask('tokenadd', { tokentype: 0, tokenid1: MEMBERS, tokenid2: 0, tokendescription: 'for Bob' }),
    (client, { token }) => client.ask('tokendelete', { token: token! }),
  ),
  'member of a group': listed(
    (client) => find(client, 'servergroupclientlist', () => true, { sgid: MEMBERS }),
    async (client) =>
      client.ask('servergroupaddclient', { sgid: MEMBERS, cldbid: await databaseIdOf(client) }),
    (client, { sgid, cldbid }) => client.ask('servergroupdelclient', { sgid: sgid!, cldbid: cldbid! }),
  ),
  'right of a group': listed(
    (client) =>
      find(client, 'servergrouppermlist', ({ permsid }) => permsid === 'b_icon_manage', { sgid: MEMBERS }),
    (client) => client.ask('servergroupaddperm', { sgid: MEMBERS, permsid: 'b_icon_manage', permvalue: 1 }),
    (client) => client.ask('servergroupdelperm', { sgid: MEMBERS, permsid: 'b_icon_manage' }),
  ),
}

function text(read: Thing['read'], change: Thing['change']): Thing {
  return { read, change, isText: true }
}

function listed(
  find: (client: TestClient) => Promise<Row | undefined>,
  add: (client: TestClient) => Promise<unknown>,
  remove: (client: TestClient, row: Row) => Promise<unknown>,
): Thing {
  return {
    read: async (client) => ((await find(client)) ? 'there' : 'gone'),
    change: async (client, value) =>
      value === 'there' ? add(client) : remove(client, (await find(client))!),
    isText: false,
  }
}

/** An empty list is refused. */
const rowsOf = (client: TestClient, list: string, row = {}): Promise<Row[]> =>
  client.ask(list, row).catch(() => [])

const find = async (client: TestClient, list: string, isIt: (row: Row) => boolean, row = {}) =>
  (await rowsOf(client, list, row)).find(isIt)

async function upload(client: TestClient, letter: string): Promise<void> {
  const start = await client.ask('ftinitupload', { ...LETTER, size: letter.length, overwrite: 1 })
  const { port, ftkey } = start.at(-1)!
  const socket = connect({ port: Number(port), host: '127.0.0.1', allowHalfOpen: true })
  socket.end(ftkey + letter)
  // The server ends it once it has all.
  await socket.toArray()
}

async function download(client: TestClient): Promise<string> {
  const start = (await rowsOf(client, 'ftinitdownload', LETTER)).at(-1)
  if (!start) return ''
  const socket = connect({ port: Number(start.port), host: '127.0.0.1' })
  socket.write(start.ftkey!)
  return String(Buffer.concat(await socket.toArray()))
}

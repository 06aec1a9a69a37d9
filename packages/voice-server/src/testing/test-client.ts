import { generateKeyPairSync, type KeyObject, sign } from 'node:crypto'
import { createRequire } from 'node:module'
import { proveLogin } from '@brondal/forum-trust/login-key.ts'
import type {
  CommandRow,
  ConnectionModule,
  ServerConnection,
} from '@brondal/native-bridge/connection-module.ts'
import { securityLevel } from '../login/identity.ts'

const require = createRequire(import.meta.url)
const module: ConnectionModule = require('../../../../natives/vavevoved_connection.node')

type Row = Record<string, string>
type Heard = { name: string; rows: Row[] }
/** The signed document of an account. Older programs have no key for it. */
export type TestAccount = { data: string; proof: string; loginKey?: string }
type TestIdentity = { privateKey: KeyObject; publicKeyText: string; keyOffset: number }

/** A client over the real module that does what a test tells it, and remembers all it hears. */
export type TestClient = {
  id: number
  connection: ServerConnection
  heard: Heard[]
  voices: { clientId: number; codec: number; text: string }[]
  /** Resolves with the rows that came before the answer, rejects with the error id and text. */
  ask(name: string, row?: CommandRow, switches?: string[]): Promise<Row[]>
  /** The next command of this name that has not been taken yet. */
  hears(name: string): Promise<Row[]>
  /** Why the connection has ended. */
  ended: Promise<string>
  leave(reason?: string): Promise<void>
}

export async function databaseIdOf(client: TestClient): Promise<string> {
  return (await client.ask('whoami')).at(-1)!.client_database_id!
}

export function newIdentity(level = 8): TestIdentity {
  const { privateKey, publicKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' })
  const { x, y } = publicKey.export({ format: 'jwk' })
  const element = (tag: number, content: Buffer) => Buffer.concat([Buffer.of(tag, content.length), content])
  const integer = (coordinate: string) =>
    element(2, Buffer.concat([Buffer.of(0), Buffer.from(coordinate, 'base64url')]))
  const key = [element(3, Buffer.of(7, 0)), element(2, Buffer.of(32)), integer(x!), integer(y!)]
  const publicKeyText = element(0x30, Buffer.concat(key)).toString('base64')
  let keyOffset = 0
  while (securityLevel(publicKeyText, String(keyOffset)) < level) keyOffset += 1
  return { privateKey, publicKeyText, keyOffset }
}

export async function connectTestClient(
  port: number,
  nickname: string,
  {
    identity = newIdentity(),
    init = {},
    heard = [],
  }: { identity?: TestIdentity | TestAccount; init?: CommandRow; heard?: Heard[] } = {},
): Promise<TestClient> {
  const connection = module.spawn_server_connection()
  const voices: TestClient['voices'] = []
  const taken = new Set<Heard>()
  const questions = new Map<
    string,
    { from: number; resolve(rows: Row[]): void; reject(error: Error): void }
  >()
  const waiting = new Set<() => void>()
  let lastCode = 0
  const { promise: ended, resolve: end } = Promise.withResolvers<string>()

  connection.callback_command = (name, args) => {
    const rows = (Array.isArray(args) ? args : [args]) as Row[]
    const question = name === 'error' && questions.get(rows[0]!.return_code ?? '')
    if (question) {
      const { id, msg, extra_msg } = rows[0]!
      if (id === '0') question.resolve(heard.slice(question.from).flatMap((command) => command.rows))
      else question.reject(new Error([id, msg, extra_msg].filter(Boolean).join(' ')))
    } else heard.push({ name, rows })
    for (const look of waiting) look()
  }
  connection.callback_voice_data = (bytes, clientId, codec) =>
    voices.push({ clientId, codec, text: Buffer.from(bytes).toString() })
  connection.callback_disconnect = (reason = '') => {
    for (const { reject } of questions.values()) reject(new Error(reason || 'disconnected'))
    end(reason)
  }

  const client: TestClient = {
    id: 0,
    connection,
    heard,
    voices,
    ask: (name, row = {}, switches = []) =>
      new Promise((resolve, reject) => {
        lastCode += 1
        questions.set(`t-${lastCode}`, { from: heard.length, resolve, reject })
        connection.send_command(name, [{ ...row, return_code: `t-${lastCode}` }], switches)
      }),
    hears: (name) =>
      new Promise((resolve) => {
        const look = () => {
          const found = heard.find((command) => command.name === name && !taken.has(command))
          if (!found) return
          taken.add(found)
          waiting.delete(look)
          resolve(found.rows)
        }
        waiting.add(look)
        look()
      }),
    ended,
    leave: (reason = '') => new Promise((resolve) => connection.disconnect(reason, resolve)),
  }

  const code = await new Promise<number>((callback) =>
    connection.connect({
      remote_host: 'localhost',
      remote_port: port,
      timeout: 5000,
      teamspeak: false,
      callback,
    }),
  )
  if (code !== 0) throw new Error(connection.error_message(code))
  const claim: CommandRow =
    'data' in identity
      ? { authentication_method: 0, data: identity.data }
      : { authentication_method: 1, publicKey: identity.publicKeyText }
  await client.ask('handshakebegin', { intention: 0, ...claim })
  const [request] = await client.hears('handshakeidentityproof')
  const { message } = request as { message: string }
  const proof: CommandRow =
    'data' in identity
      ? {
          proof: identity.proof,
          ...(identity.loginKey && { login_proof: proveLogin(identity.loginKey, message) }),
        }
      : { proof: sign('sha256', Buffer.from(message), identity.privateKey).toString('base64') }
  await client.ask('handshakeindentityproof', proof)
  const keyOffset: CommandRow = 'data' in identity ? {} : { client_key_offset: identity.keyOffset }
  await client.ask('clientinit', { client_nickname: nickname, ...keyOffset, ...init })
  client.id = Number((await client.hears('initserver'))[0]!.aclid)
  return client
}

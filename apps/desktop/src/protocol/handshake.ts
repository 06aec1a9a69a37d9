import { type KeyObject, sign } from 'node:crypto'
import { proveLogin } from '@brondal/forum-trust/login-key.ts'
import type { CommandRow } from '@brondal/native-bridge/connection-module.ts'
import { Failure } from '../i18n/failure.ts'
import type { ClientInitOptions, ProtocolLogger } from './client-options.ts'
import type { CommandValues } from './command.ts'
import { forumRefusal } from './connect-errors.ts'
import { commandErrorId, isCommandTimeoutError } from './errors.ts'
import { parseRizArezeIdentity } from './identity/tomcrypt-key.ts'
import type { NotifyRow } from './rows.ts'

const FORUM_STEP_MS = 8_000
const STEP_MS = 20_000
const METHOD = { forum: 0, key: 1, nickname: 2 }

type HandshakeIdentity = Pick<ClientInitOptions, 'forumData' | 'forumProof' | 'forumLoginKey'> & {
  nickname: string
  /** In its stored text form; empty without one. */
  privateKey: string
}

type HandshakeLink = {
  execNativeCommand(name: string, rows: CommandRow[], timeoutMs: number): Promise<NotifyRow[]>
  proofRequest: ProofRequest
  /** What this server wants signed was made for this connection alone, so nobody else can use the answer. */
  challengesAreBound?: boolean
  logger: ProtocolLogger
}

/** Shows the server who we are, by the strongest proof that we have. */
export async function proveIdentity(link: HandshakeLink, identity: HandshakeIdentity): Promise<void> {
  const { forumData, forumProof, privateKey } = identity
  const [name, prove] =
    forumData && forumProof
      ? (['DUDERAV', proveForumIdentity] as const)
      : privateKey
        ? (['TEAMSPEAK', proveKey] as const)
        : (['NICKNAME', announceNickname] as const)
  link.logger.info(`RizAreze handshake: ${name}`)
  await prove(link, identity)
  link.logger.info(`RizAreze handshake: ${name} ok`)
}

async function proveForumIdentity(link: HandshakeLink, identity: HandshakeIdentity): Promise<void> {
  const { forumData, forumProof, forumLoginKey } = identity
  const begin = { intention: 0, authentication_method: METHOD.forum, data: forumData }
  try {
    await answerProofRequest(link, begin, FORUM_STEP_MS, ([request]) => ({
      proof: forumProof,
      ...(link.challengesAreBound && { login_proof: proveLogin(forumLoginKey, request?.message ?? '') }),
    }))
  } catch (error) {
    throw isCommandTimeoutError(error)
      ? forumRefusal(0, 'forumRefusal.silence')
      : forumRefusal(commandErrorId(error))
  }
}

async function proveKey(link: HandshakeLink, identity: HandshakeIdentity): Promise<void> {
  const { privateKey, publicKeyTomCrypt } = parseRizArezeIdentity(identity.privateKey)
  const begin = { intention: 0, authentication_method: METHOD.key, publicKey: publicKeyTomCrypt }
  await answerProofRequest(link, begin, STEP_MS, ([request]) => {
    if (!request?.message) throw new Failure('connectFailure.noChallenge')
    return { proof: signChallenge(request.message, privateKey) }
  })
}

async function announceNickname(link: HandshakeLink, { nickname }: HandshakeIdentity): Promise<void> {
  const begin = { intention: 0, authentication_method: METHOD.nickname, client_nickname: nickname }
  await link.execNativeCommand('handshakebegin', [begin], STEP_MS)
}

async function answerProofRequest(
  { execNativeCommand, proofRequest }: HandshakeLink,
  begin: CommandRow,
  stepMs: number,
  answer: (request: NotifyRow[]) => CommandRow,
): Promise<void> {
  // The request may arrive before the answer to the command that asks for it.
  const request = proofRequest.wait(stepMs)
  try {
    await execNativeCommand('handshakebegin', [begin], stepMs)
    const proof = answer(await request)
    // The protocol spells it this way.
    await execNativeCommand('handshakeindentityproof', [proof], stepMs)
  } catch (error) {
    proofRequest.fail(error)
    throw error
  }
}

function signChallenge(challenge: string, privateKey: KeyObject): string {
  return sign('sha256', Buffer.from(challenge), privateKey).toString('base64')
}

export type ProofRequest = ReturnType<typeof createProofRequest>

/** The server's request for a proof of identity, for the one handshake that waits for it. */
export function createProofRequest() {
  let waiting:
    | { timer: NodeJS.Timeout; resolve(rows: NotifyRow[]): void; reject(error: unknown): void }
    | undefined

  function end() {
    const ended = waiting
    clearTimeout(ended?.timer)
    waiting = undefined
    return ended
  }

  return {
    wait(timeoutMs: number): Promise<NotifyRow[]> {
      end()?.reject(new Error('identity proof wait superseded'))
      const { promise, resolve, reject } = Promise.withResolvers<NotifyRow[]>()
      // The handshake can fail before it comes to listen.
      promise.catch(() => {})
      const expire = () =>
        end()?.reject(new Failure('commandError.timeout', { command: 'handshakeidentityproof' }))
      waiting = { timer: setTimeout(expire, timeoutMs), resolve, reject }
      return promise
    },
    arrived: (rows: NotifyRow[]) => end()?.resolve(rows),
    fail: (error: unknown) => end()?.reject(error),
  }
}

/** What the client says of itself when it joins. */
export function clientInitValues(
  nickname: string,
  keyOffset: number | bigint,
  init: ClientInitOptions,
): CommandValues {
  return {
    client_nickname: nickname,
    client_version: init.clientVersion,
    client_platform: clientPlatform(),
    client_input_hardware: true,
    client_output_hardware: true,
    client_default_channel: init.defaultChannel,
    client_default_channel_password: init.defaultChannelPassword,
    client_server_password: init.serverPassword,
    client_meta_data: '',
    client_version_sign: '',
    client_key_offset: keyOffset,
    client_nickname_phonetic: '',
    client_default_token: '',
    hwid: init.hwid,
    client_forum_data: init.forumData || undefined,
    client_forum_proof: init.forumProof || undefined,
    client_badges: init.clientBadges || undefined,
  }
}

export function clientPlatform(): string {
  const names: Partial<Record<NodeJS.Platform, string>> = {
    win32: 'Windows',
    linux: 'Linux',
    darwin: 'macOS',
  }
  return names[process.platform] ?? process.platform
}

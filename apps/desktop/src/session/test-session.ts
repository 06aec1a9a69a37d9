/*
 * Opens a real session with a fresh identity for tests that connect to a server on this machine.
 * The session's broadcasts and log lines go into two arrays that grow from its creation on and are
 * not emptied between connections. The caller's followers hear the session beside the one that
 * fills the log. The names and the filtered events are worked out anew on each call, so a test
 * asks for them after the step that should have changed them.
 */
import type { ConnectRequest } from '@brondal/shared/connect/records.ts'
import type { EventChannel, EventSource } from '@brondal/shared/messages/index.ts'
import { deriveUniqueId, encodeTsPrivateKey } from '../protocol/identity/tomcrypt-key.ts'
import { generateTsIdentity, type StoredIdentity } from '../protocol/identity/ts-identity.ts'
import type { SessionFollower } from './followers.ts'
import { createSession } from './service.ts'

export type TestSession = ReturnType<typeof openTestSession>

/** A whole session as a tab has it, for tests against a real server. It notes what it tells. */
export function openTestSession(nickname: string, followers: readonly SessionFollower[] = []) {
  const broadcasts: { event: EventChannel; payload: unknown }[] = []
  const log: string[] = []
  const session = createSession({
    connectionId: nickname,
    broadcast: (event, payload) => broadcasts.push({ event, payload }),
    followers: [...followers, { lineLogged: (_, { text }) => log.push(text) }],
  })
  const { service } = session
  const identity = newTestIdentity(nickname)

  return {
    session,
    service,
    broadcasts,
    log,
    identity,
    // The request is spread last, so a test can replace even the address or the nickname.
    // Connecting again uses the same identity.
    connect: (port: number, request: Partial<ConnectRequest> = {}) =>
      service.connect({ address: `127.0.0.1:${port}`, nickname, ...request }, identity),
    sent: <Channel extends EventChannel>(event: Channel) =>
      broadcasts.filter((sent) => sent.event === event).map(({ payload }) => payload as EventSource<Channel>),
    /** What the tree shows, each client or channel by its name. */
    names: () => namesIn(session.model.tree),
  }
}

/**
 * Depth first, a parent before what stands below it: Home with C1 and P1 in that gives Home, C1,
 * P1.
 */
function namesIn(nodes: { name: string; children?: { name: string }[] }[]): string[] {
  return nodes.flatMap(({ name, children = [] }) => [name, ...namesIn(children)])
}

export function newTestIdentity(name: string): StoredIdentity {
  // This level is stored again as the security level below; the two must change together.
  const { privateKey, offset } = generateTsIdentity(8)
  const key = encodeTsPrivateKey(privateKey)
  return {
    id: name,
    name,
    privateKey: key,
    uniqueId: deriveUniqueId(key),
    securityLevel: 8,
    keyOffset: Number(offset),
  }
}

import { randomBytes } from 'node:crypto'
import type { Row } from '@brondal/voice-link/command-text.ts'
import { Refusal } from '../errors.ts'
import { type AccountIdentity, claimAccount } from './account.ts'
import { isProven, readPublicKey, uniqueId } from './identity.ts'

/** How somebody has shown who they are. A name alone shows nothing. */
export type Identity =
  { by: 'key'; uid: string; publicKeyText: string } | AccountIdentity | { by: 'name'; uid: string }

/** Someone who is connecting and has not been let in yet. */
export type Visitor = {
  address: string
  /** The address of the server by which it comes. */
  reaches: string
  /** The text that only the two ends of this connection know. */
  connectionMark: string
  /** Shows people some words before they are on the server. */
  poke(words: string): void
  /** Whom a fitting proof makes of the visitor. Any other is refused. */
  claim?: (proof: Row) => Identity
  identity?: Identity
}

const Method = { forum: '0', identityKey: '1', nickname: '2' }

/** Answers with the text that the visitor is to sign, if it claims to be somebody. */
export function beginHandshake(visitor: Visitor, row: Row): string | undefined {
  const method = row.authentication_method
  if (method === Method.nickname) {
    // This visitor is new each time.
    visitor.identity = { by: 'name', uid: randomBytes(20).toString('base64') }
    return undefined
  }
  const message = `${randomBytes(32).toString('base64')}.${visitor.connectionMark}`
  if (method === Method.forum) visitor.claim = claimAccount(visitor.poke, row.data ?? '', message)
  else if (method === Method.identityKey) visitor.claim = claimKey(row.publicKey ?? '', message)
  else throw new Refusal('invalidHandshake')
  return message
}

export function proveIdentity(visitor: Visitor, row: Row): void {
  const { claim } = visitor
  if (!claim) throw new Refusal('invalidHandshake')
  visitor.claim = undefined
  visitor.identity = claim(row)
}

function claimKey(publicKeyText: string, message: string): (proof: Row) => Identity {
  const identity = readPublicKey(publicKeyText)
  if (!identity) throw new Refusal('invalidHandshake')
  return ({ proof = '' }) => {
    if (!isProven(identity, message, proof)) throw new Refusal('wrongProof')
    return { by: 'key', uid: uniqueId(publicKeyText), publicKeyText }
  }
}

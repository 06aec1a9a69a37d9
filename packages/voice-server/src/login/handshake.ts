import { randomBytes } from 'node:crypto'
import { Refusal } from '../errors.ts'
import type { Row } from '../link/command-text.ts'
import { type ClaimedIdentity, isProven, readPublicKey, uniqueId } from './identity.ts'

/** Someone who is connecting and has not been let in yet. */
export type Visitor = {
  address: string
  /** The text that only the two ends of this connection know. */
  connectionMark: string
  challenge?: { identity: ClaimedIdentity; text: string }
  identity?: { uid: string; publicKeyText: string | null }
}

const Method = { forum: '0', identityKey: '1', nickname: '2' }

/** Answers with the challenge that the visitor is to sign, if it has a key. */
export function beginHandshake(visitor: Visitor, row: Row): string | undefined {
  if (row.authentication_method === Method.forum) throw new Refusal('forumUnsupported')
  if (row.authentication_method === Method.nickname) {
    // A name proves nothing, so this visitor is new each time.
    visitor.identity = { uid: randomBytes(20).toString('base64'), publicKeyText: null }
    return undefined
  }
  const identity = readPublicKey(row.publicKey ?? '')
  if (row.authentication_method !== Method.identityKey || !identity) throw new Refusal('invalidHandshake')
  const text = `${randomBytes(32).toString('base64')}.${visitor.connectionMark}`
  visitor.challenge = { identity, text }
  return text
}

export function proveIdentity(visitor: Visitor, row: Row): void {
  const { challenge } = visitor
  if (!challenge) throw new Refusal('invalidHandshake')
  visitor.challenge = undefined
  if (!isProven(challenge.identity, challenge.text, row.proof ?? '')) throw new Refusal('wrongProof')
  const { publicKeyText } = challenge.identity
  visitor.identity = { uid: uniqueId(publicKeyText), publicKeyText }
}

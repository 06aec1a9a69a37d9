import { errorId, errorKey } from '../errors/error-text.ts'

/** Why a channel could not be joined, by the text that says so. */
const KINDS = {
  'channels.full': 'max_clients',
  'channels.passwordWrong': 'password',
  'channels.passwordNeeded': 'password',
  'channels.forbidden': 'permissions',
} as const

type JoinErrorKey = keyof typeof KINDS
type ChannelJoinError = { kind: (typeof KINDS)[JoinErrorKey] | 'other'; key?: JoinErrorKey }

/** By the number that the server refuses with. */
const KEYS: Record<number, JoinErrorKey> = {
  520: 'channels.passwordWrong',
  768: 'channels.passwordNeeded',
  777: 'channels.full',
  781: 'channels.passwordWrong',
  2568: 'channels.forbidden',
}

export function classifyChannelJoinError(error: unknown): ChannelJoinError {
  const key = readKey(error) ?? KEYS[errorId(error) ?? 0]
  return key ? { kind: KINDS[key], key } : { kind: 'other' }
}

function readKey(error: unknown): JoinErrorKey | undefined {
  const key = errorKey(error)
  return key && Object.hasOwn(KINDS, key) ? (key as JoinErrorKey) : undefined
}

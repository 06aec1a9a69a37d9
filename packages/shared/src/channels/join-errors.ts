import { errorId, errorKey, errorText } from '../errors/error-text.ts'

/** Why a channel could not be joined, by the text that says so. */
const KINDS = {
  'channels.full': 'max_clients',
  'channels.passwordWrong': 'password',
  'channels.passwordNeeded': 'password',
  'channels.forbidden': 'permissions',
} as const

type JoinErrorKey = keyof typeof KINDS
export type ChannelJoinError = { kind: (typeof KINDS)[JoinErrorKey] | 'other'; key?: JoinErrorKey }

export function classifyChannelJoinError(error: unknown): ChannelJoinError {
  const key = readKey(error) ?? readServerError(error)
  return key ? { kind: KINDS[key], key } : { kind: 'other' }
}

function readKey(error: unknown): JoinErrorKey | undefined {
  const key = errorKey(error)
  return key && Object.hasOwn(KINDS, key) ? (key as JoinErrorKey) : undefined
}

function readServerError(error: unknown): JoinErrorKey | undefined {
  const text = errorText(error).toLowerCase()
  const id = errorId(error)
  if (id === 777 || /max ?client/.test(text) || namesInOrder(text, 'maximum', 'client'))
    return 'channels.full'
  if (
    [781, 520, 768].includes(id ?? 0) ||
    /(?:invalid|wrong|bad) password/.test(text) ||
    namesInOrder(text, 'channel', 'password')
  ) {
    return /invalid|wrong|bad/.test(text) ? 'channels.passwordWrong' : 'channels.passwordNeeded'
  }
  return id === 2568 || /insufficient client permissions/.test(text) ? 'channels.forbidden' : undefined
}

function namesInOrder(text: string, first: string, second: string): boolean {
  const at = text.indexOf(first)
  return at >= 0 && text.includes(second, at + first.length)
}

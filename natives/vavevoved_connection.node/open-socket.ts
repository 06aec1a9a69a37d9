import type { Socket } from 'node:net'
import { connect, type TLSSocket } from 'node:tls'
import { ENCRYPTION, SHARED_WORD } from '@brondal/voice-link/encryption.ts'
import type { Failure, ServerAddress } from './messages.ts'
import { reach } from './reach.ts'

const FAILURE_OF_SYSTEM_CODE: Record<string, Failure> = {
  ECONNREFUSED: 'connection refused',
  ENOTFOUND: 'unknown host',
  EAI_AGAIN: 'unknown host',
  ECONNRESET: 'no voice server',
  EPROTO: 'no voice server',
}

/** Calls `answer` once, with the socket when it can be used. What this returns closes it. */
export function openSocket(
  { host, port, timeoutMs }: ServerAddress,
  answer: (failure?: Failure, socket?: TLSSocket) => void,
): () => void {
  const closing = new AbortController()
  let socket: TLSSocket | undefined
  let hasAnswered = false
  const close = () => {
    closing.abort()
    socket?.destroy()
    settle('unreachable')
  }
  const settle = (failure?: Failure) => {
    if (hasAnswered) return
    hasAnswered = true
    clearTimeout(timer)
    if (failure) close()
    answer(failure, failure ? undefined : socket)
  }
  const timer = setTimeout(settle, timeoutMs, 'no answer')
  const fail = (error: NodeJS.ErrnoException) => {
    const code = String(error.code)
    const isTls = code.startsWith('ERR_SSL')
    settle(isTls ? 'no voice server' : (FAILURE_OF_SYSTEM_CODE[code] ?? 'unreachable'))
  }
  const encrypt = (way: Socket) => {
    socket = connect({
      ...ENCRYPTION,
      socket: way,
      pskCallback: () => ({ psk: SHARED_WORD, identity: '' }),
      checkServerIdentity: () => undefined,
    })
    socket.on('error', fail)
    socket.on('close', () => settle('unreachable'))
    socket.on('secureConnect', () => settle())
  }
  reach(host, port, closing.signal).then(encrypt, fail)
  return close
}

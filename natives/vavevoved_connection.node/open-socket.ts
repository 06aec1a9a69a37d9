import { connect, type TLSSocket } from 'node:tls'
import { ENCRYPTION, SHARED_WORD } from '@brondal/voice-link/encryption.ts'
import type { Failure, ServerAddress } from './messages.ts'

const FAILURE_OF_SYSTEM_CODE: Record<string, Failure> = {
  ECONNREFUSED: 'connection refused',
  ENOTFOUND: 'unknown host',
  EAI_AGAIN: 'unknown host',
  ECONNRESET: 'no voice server',
  EPROTO: 'no voice server',
}

/** Calls `answer` once, without a failure when the socket can be used. */
export function openSocket(
  { host, port, timeoutMs }: ServerAddress,
  answer: (failure?: Failure) => void,
): TLSSocket {
  const socket = connect({
    ...ENCRYPTION,
    host,
    port,
    pskCallback: () => ({ psk: SHARED_WORD, identity: '' }),
    checkServerIdentity: () => undefined,
  })
  let hasAnswered = false
  const settle = (failure?: Failure) => {
    if (hasAnswered) return
    hasAnswered = true
    clearTimeout(timer)
    if (failure) socket.destroy()
    answer(failure)
  }
  const timer = setTimeout(settle, timeoutMs, 'no answer')
  socket.on('error', (error: NodeJS.ErrnoException) => {
    const isTls = error.code?.startsWith('ERR_SSL')
    settle(isTls ? 'no voice server' : (FAILURE_OF_SYSTEM_CODE[error.code ?? ''] ?? 'unreachable'))
  })
  socket.on('close', () => settle('unreachable'))
  socket.on('secureConnect', () => settle())
  return socket
}

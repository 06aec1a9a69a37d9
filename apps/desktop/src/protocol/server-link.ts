import type { ConnectionModule, ServerConnection } from '@brondal/native-bridge/connection-module.ts'
import { Failure } from '../i18n/failure.ts'
import type { ConnectTarget } from './connect-target.ts'
import { moduleFailure } from './module-errors.ts'
import { unlessAborted } from './unless-aborted.ts'

const DISCONNECT_WAIT_MS = 2_000
const LONGEST_REASON = 255

/** Opens the command channel. Modules are told how long to try, but not each of them keeps to it. */
export function openLink(
  connection: ServerConnection,
  target: ConnectTarget,
  timeoutMs: number,
  privateKey: string,
  signal: AbortSignal,
): Promise<void> {
  let timer: NodeJS.Timeout | undefined
  const open = () =>
    new Promise<void>((resolve, reject) => {
      timer = setTimeout(() => reject(new Failure('connectFailure.timeout')), timeoutMs)
      connection.connect({
        remote_host: target.host,
        remote_port: target.port,
        timeout: timeoutMs,
        ...(privateKey && { identity_key: privateKey }),
        teamspeak: false,
        callback(code) {
          const said = code === 0 ? '' : connection.error_message(code)
          if (code === 0) resolve()
          else reject(said ? moduleFailure(said, target) : new Failure('connectFailure.code', { code }))
        },
      })
    })
  return unlessAborted(signal, open).finally(() => clearTimeout(timer))
}

export async function closeLink(
  module: ConnectionModule,
  connection: ServerConnection,
  reason: string,
): Promise<void> {
  connection.callback_command = () => {}
  connection.callback_voice_data = () => {}
  connection.callback_voice_heard = () => {}
  connection.callback_disconnect = () => {}
  connection.callback_silence = () => {}
  await sayGoodbye(connection, reason.slice(0, LONGEST_REASON))
  // The module may still be sending its last packets.
  await new Promise((resolve) => setTimeout(resolve, 500))
  try {
    module.destroy_server_connection(connection)
  } catch {
    // It is gone either way.
  }
}

function sayGoodbye(connection: ServerConnection, reason: string): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, DISCONNECT_WAIT_MS)
    const done = () => {
      clearTimeout(timer)
      resolve()
    }
    try {
      connection.disconnect(reason, done)
    } catch {
      done()
    }
  })
}

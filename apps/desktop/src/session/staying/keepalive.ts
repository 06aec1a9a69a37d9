import type { NativeProtocolClient } from '../../protocol/client.ts'
import { isCommandNotFoundError } from '../../protocol/errors.ts'
import { keptForTab } from '../kept.ts'
import type { Session } from '../session.ts'

const CONNECTION_KEEPALIVE_MS = 5_000
const WHOAMI_KEEPALIVE_EVERY = 3

/** Learned once and for all servers of a tab. */
const knownOf = keptForTab(() => ({ supportsConnectionInfo: true }))

/** The server hears of us from now on, until the connection ends. */
export function startConnectionKeepalive(session: Session): void {
  let ticks = 0
  const timer = setInterval(() => void sendConnectionKeepalive(session, ++ticks), CONNECTION_KEEPALIVE_MS)
  session.model.connection.signal.addEventListener('abort', () => clearInterval(timer))
}

async function sendConnectionKeepalive(session: Session, tick: number): Promise<void> {
  const client = connectedClient(session)
  if (!client) return
  if (knownOf(session).supportsConnectionInfo) await sendConnectionInfo(session, client)
  // The next tick tries again.
  if (tick % WHOAMI_KEEPALIVE_EVERY === 0)
    await client.execCommand('whoami', {}, { patienceMs: 0 }).catch(() => {})
}

/** The server asks by itself, too. */
export async function replyConnectionInfoRequest(session: Session): Promise<void> {
  const client = connectedClient(session)
  if (client) await sendConnectionInfo(session, client)
}

async function sendConnectionInfo(session: Session, client: NativeProtocolClient): Promise<void> {
  try {
    await client.sendCommandNoWait('setconnectioninfo', NOTHING_MEASURED)
  } catch (error) {
    if (isCommandNotFoundError(error)) knownOf(session).supportsConnectionInfo = false
    else console.warn('[connection] setconnectioninfo failed:', error)
  }
}

const connectedClient = ({ model }: Session) => (model.state === 'connected' ? model.client : null)

/** The server wants to hear these figures. Nobody measures them here. */
const NOTHING_MEASURED = {
  connection_ping: '0.0000',
  connection_ping_deviation: '0.0',
  ...zeros(['packets_sent', 'bytes_sent', 'packets_received', 'bytes_received']),
  ...zeros(['server2client_packetloss'], '0.0000'),
  connection_server2client_packetloss_total: '0.0000',
  ...zeros(['bandwidth_sent_last_second', 'bandwidth_sent_last_minute']),
  ...zeros(['bandwidth_received_last_second', 'bandwidth_received_last_minute']),
}

function zeros(names: string[], zero = '0'): Record<string, string> {
  const kinds = ['speech', 'keepalive', 'control']
  return Object.fromEntries(
    names.flatMap((name) => kinds.map((kind) => [`connection_${name}_${kind}`, zero])),
  )
}

import type { NativeProtocolClient } from '../protocol/client.ts'
import { isCommandNotFoundError } from '../protocol/errors.ts'
import type { SessionCore, SessionPart } from './core.ts'

const CONNECTION_KEEPALIVE_MS = 5_000
const WHOAMI_KEEPALIVE_EVERY = 3

export function createKeepalive({ model }: SessionCore) {
  let timer: NodeJS.Timeout | undefined
  let ticks = 0
  /** Learned once and for all servers of this session. */
  let supportsConnectionInfo = true

  const connectedClient = () => (model.state === 'connected' ? model.client : null)

  async function sendConnectionInfo(client: NativeProtocolClient) {
    try {
      await client.sendCommandNoWait('setconnectioninfo', NOTHING_MEASURED)
    } catch (error) {
      if (isCommandNotFoundError(error)) supportsConnectionInfo = false
      else console.warn('[connection] setconnectioninfo failed:', error)
    }
  }

  async function sendConnectionKeepalive() {
    const client = connectedClient()
    if (!client) return
    if (supportsConnectionInfo) await sendConnectionInfo(client)
    ticks += 1
    // The next tick tries again.
    if (ticks % WHOAMI_KEEPALIVE_EVERY === 0) await client.sendCommandNoWait('whoami').catch(() => {})
  }

  function stopConnectionKeepalive() {
    clearInterval(timer)
    timer = undefined
    ticks = 0
  }

  return {
    startConnectionKeepalive() {
      stopConnectionKeepalive()
      timer = setInterval(() => void sendConnectionKeepalive(), CONNECTION_KEEPALIVE_MS)
    },
    stopConnectionKeepalive,
    async replyConnectionInfoRequest() {
      const client = connectedClient()
      if (client) await sendConnectionInfo(client)
    },
    reset: stopConnectionKeepalive,
  } satisfies SessionPart
}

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

import { createBudgets } from '@brondal/shared/budget.ts'
import {
  type WatchTogetherMessage,
  WatchTogetherMessageSchema,
} from '@brondal/shared/watch-together/records.ts'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger } from '../../protocol/values.ts'
import { keptForConnection } from '../../session/kept.ts'
import type { Session } from '../../session/session.ts'

/** By this name, programs know what is meant for them. */
const PLUGIN_NAME = 'rizareze-w2g'
const EVERYBODY = 1

/** People tell something every 5 s, and a little more while they look for a place in the film. */
const allowances = keptForConnection(() => createBudgets(20, 5))

/** Tells everybody on the server. */
export async function sendWatchTogether({ service }: Session, message: WatchTogetherMessage): Promise<void> {
  const data = JSON.stringify(message)
  const client = service.requireConnectedClient()
  const values = { name: PLUGIN_NAME, data, targetmode: EVERYBODY }
  // Later, the film is elsewhere.
  await client.execCommand('plugincmd', values, { patienceMs: 0 })
}

/** What others send under this name may be anything. */
export function captureWatchTogether(session: Session, row: NotifyRow): void {
  const clientId = parseInteger(row.invokerid, 0)
  if (row.name !== PLUGIN_NAME || clientId <= 0 || !hasRoom(session, clientId)) return
  const message = readMessage(row.data)
  if (!message) return
  session.broadcast('media.watchTogetherReceived', {
    message,
    clientId,
    clientUniqueId: row.invokeruid ?? '',
    clientName: row.invokername ?? '',
    timestamp: Date.now(),
  })
}

const hasRoom = (session: Session, clientId: number) => allowances(session)(String(clientId)).spend()

function readMessage(data = ''): WatchTogetherMessage | undefined {
  try {
    return WatchTogetherMessageSchema.safeParse(JSON.parse(data)).data
  } catch {
    return undefined
  }
}

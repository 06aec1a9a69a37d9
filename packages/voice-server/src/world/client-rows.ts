import type { RowOut } from '@brondal/voice-link/command-text.ts'
import { invokedBy } from './notify.ts'
import type { Client } from './world.ts'

/** Why a client comes into view, leaves it or moves, as clients know it. */
export const Reason = {
  userAction: 0,
  moved: 1,
  timeout: 3,
  channelKick: 4,
  serverKick: 5,
  ban: 6,
  serverLeft: 8,
  serverShutdown: 11,
} as const
export type Cause = {
  reason: number
  message?: string
  invoker?: Client | null
  /** The message is for whoever goes, and would only fill the logs of others. */
  isPersonal?: boolean
}

export function clientRow(client: Client): RowOut {
  return { clid: client.id, ...client.properties }
}

/** The row with which a client comes into view. Without a cause it was there before, which needs no comment. */
export function enterRow(client: Client, from = 0, cause: Cause = { reason: Reason.moved }): RowOut {
  return { cfid: from, ctid: client.channel.id, ...causeRow(cause), ...clientRow(client) }
}

export function leaveRow(client: Client, cause: Cause): RowOut {
  return { clid: client.id, cfid: client.channel.id, ctid: 0, ...causeRow(cause) }
}

export function causeRow({ reason, message, invoker }: Cause): RowOut {
  return { reasonid: reason, ...(message && { reasonmsg: message }), ...(invoker && invokedBy(invoker)) }
}

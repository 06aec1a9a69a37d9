import type { ProtocolLogger } from './client-options.ts'
import type { NotifyRow } from './rows.ts'
import { parseBigIntId, parseInteger } from './values.ts'

/** One received voice packet. */
export type VoiceFrame = { clientId: number; codec: number; data: Uint8Array; isWhisper?: boolean }
/** A voice packet on its way to the pages, with the tab that it belongs to. */
export type IncomingVoiceFrame = VoiceFrame & { connectionId: string }

/** Somebody in a list of the server's. */
export type ClientEnterInfo = {
  id: number
  nickname: string
  uid: string
  serverGroups: string[]
  channelID: bigint
  type: number
  talkPower: number
}
/** What a handler of each event is called with. */
export type ClientEvents = {
  connected: []
  /** The error carries the reason; none was given without it. */
  disconnected: [error?: Error]
  /** The server gives no sign of life any more, or does again. What it says while we are behind may be old. */
  silenceChanged: [isSilent: boolean, isBehind: boolean]
  voiceData: [frame: VoiceFrame]
  /** The voice engine has the frames. */
  voiceHeard: [{ clientId: number; isWhisper: boolean }]
  /** All that the server says, row by row. */
  commandReceived: [command: string, row: NotifyRow]
}

type Handlers = { [E in keyof ClientEvents]?: ((...payload: ClientEvents[E]) => void)[] }

export function createClientEvents(logger: ProtocolLogger) {
  const handlers: Handlers = {}
  return {
    on<E extends keyof ClientEvents>(event: E, handler: (...payload: ClientEvents[E]) => void) {
      const registered: ((...payload: ClientEvents[E]) => void)[] = handlers[event] ?? []
      handlers[event] = [...registered, handler] as Handlers[E]
    },
    emit<E extends keyof ClientEvents>(event: E, ...payload: ClientEvents[E]) {
      for (const handler of handlers[event] ?? []) {
        try {
          handler(...payload)
        } catch (error) {
          logger.error(`native event ${event} handler failed`, error)
        }
      }
    },
  }
}

export function readClientEnter(row: NotifyRow): ClientEnterInfo {
  return {
    id: parseInteger(row.clid, 0),
    nickname: row.client_nickname ?? '',
    uid: row.client_unique_identifier ?? '',
    serverGroups: (row.client_servergroups ?? '').split(',').filter(Boolean),
    channelID: parseBigIntId(row.ctid ?? row.cid),
    type: parseInteger(row.client_type, 0),
    talkPower: parseInteger(row.client_talk_power, 0),
  }
}

import { isDeepStrictEqual } from 'node:util'
import type { NotifyRow } from '../../protocol/rows.ts'
import { parseInteger, parseUnsignedIconId } from '../../protocol/values.ts'
import { mergeRow } from '../model/kept-limit.ts'
import type { ClientEntry, SessionModel } from '../model/model.ts'

export function newClientEntry(id: number): ClientEntry {
  return {
    id,
    channelID: 0n,
    nickname: `Client ${id}`,
    uid: '',
    serverGroups: [],
    type: 0,
    talkPower: 0,
    isTalker: false,
    talkRequest: false,
    talkRequestMessage: '',
    iconId: 0,
    channelGroupId: 0,
    away: false,
    awayMessage: '',
    channelCommander: false,
    country: '',
  }
}

type Reader = (value: string, client: ClientEntry) => Partial<ClientEntry>

/** What each property changes in a client's entry. Badges have no field: the tree reads them from the properties. */
const READERS: Record<string, Reader> = {
  client_talk_power: (value, { talkPower }) => ({ talkPower: parseInteger(value, talkPower) }),
  client_is_talker: (value) => ({ isTalker: value === '1' }),
  client_talk_request: (value) => ({ talkRequest: value === '1' }),
  client_talk_request_msg: (talkRequestMessage) => ({ talkRequestMessage }),
  client_icon_id: (value) => ({ iconId: parseUnsignedIconId(value) }),
  client_channel_group_id: (value) => ({ channelGroupId: parseInteger(value, 0) }),
  client_servergroups: (value) => ({ serverGroups: value.split(',').filter(Boolean) }),
  client_nickname: (nickname) => ({ nickname }),
  client_unique_identifier: (value, { uid }) => ({ uid: value.trim() || uid }),
  client_away: (value) => ({ away: value === '1' }),
  client_away_message: (awayMessage) => ({ awayMessage }),
  client_is_channel_commander: (value) => ({ channelCommander: value === '1' }),
  client_country: (value) => ({ country: value.trim() }),
  client_badges: () => ({}),
}

/** The entry with every property that the row brings, or undefined for a row that brings none. */
export function withClientProperties(client: ClientEntry, row: NotifyRow): ClientEntry | undefined {
  const keys = Object.keys(READERS).filter((key) => row[key] !== undefined)
  if (!keys.length) return undefined
  return Object.assign({}, client, ...keys.map((key) => READERS[key]!(row[key]!, client)))
}

/** What the server says of the own away state may be older than the user's choice. */
export function storeClient(model: SessionModel, client: ClientEntry): void {
  const { away, awayMessage } = client.id === model.client?.clientID() ? model : client
  const next = { ...client, away, awayMessage }
  // Lists mostly tell what is known. Whoever stays the same object need not be drawn again.
  if (!isDeepStrictEqual(next, model.clientMap.get(client.id))) model.clientMap.set(client.id, next)
}

export function mergeClientProperties(model: SessionModel, clientId: number, row: NotifyRow): void {
  model.clientProperties.set(clientId, mergeRow(model.clientProperties.get(clientId), row))
}

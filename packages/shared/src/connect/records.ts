import { z } from 'zod'
import { filledText, textOfLength } from '../messages/fields.ts'

export const ConnectionStateSchema = z.enum([
  'disconnected',
  'connecting',
  'connected',
  'reconnecting',
  'error',
])
export type ConnectionState = z.infer<typeof ConnectionStateSchema>

export const ConnectRequestSchema = z.object({
  /** Host with an optional port, a connect URL, or a server nickname. */
  address: filledText,
  nickname: filledText,
  password: z.string().optional(),
  /** Becomes the active identity; absent keeps the active one. */
  identityId: z.string().optional(),
  useForumIdentity: z.boolean().optional(),
  /** A channel name, or '/' and a channel id. */
  defaultChannel: z.string().optional(),
  channelPassword: z.string().optional(),
  /** Where the channel is. Another server may answer at the address by now. */
  serverId: z.string().optional(),
  privilegeKey: z.string().optional(),
  /** A tab that already serves this server takes the request all the same. */
  newTab: z.boolean().optional(),
})
export type ConnectRequest = z.infer<typeof ConnectRequestSchema>

/** What a connect URL asks for. */
export const ConnectUrlInfoSchema = z.object({
  /** The host, with the port when the URL names one. */
  address: z.string(),
  password: z.string().optional(),
  channelPassword: z.string().optional(),
  /** A channel's name, or '/' and its id. */
  defaultChannel: z.string().optional(),
  nickname: z.string().optional(),
  privilegeKey: z.string().optional(),
  raw: z.string(),
})
export type ConnectUrlInfo = z.infer<typeof ConnectUrlInfoSchema>

const ConnectionTabInfoSchema = z.object({
  id: z.string(),
  label: z.string(),
  address: z.string(),
  state: ConnectionStateSchema,
  /** Connected, but the server gives no sign of life. */
  isSilent: z.boolean().optional(),
  away: z.boolean().optional(),
  awayMessage: z.string().optional(),
})
export type ConnectionTabInfo = z.infer<typeof ConnectionTabInfoSchema>

export const ConnectionListSchema = z.object({
  activeConnectionId: z.string().nullable(),
  /** In the order in which the tabs were opened. */
  connections: z.array(ConnectionTabInfoSchema),
})
export type ConnectionList = z.infer<typeof ConnectionListSchema>

export const DisconnectRequestSchema = z.object({
  /** Absent closes the active tab. */
  connectionId: z.string().optional(),
})
export type DisconnectRequest = z.infer<typeof DisconnectRequestSchema>

export const QuitMessageSchema = z.object({ message: textOfLength(0, 255).default('') })

export const SetActiveConnectionSchema = z.object({ connectionId: filledText })
export type SetActiveConnection = z.infer<typeof SetActiveConnectionSchema>

export const DisconnectNoticeSchema = z.object({
  title: z.string(),
  message: z.string(),
  /** Why the server removed us, -1 when it did not say. Absent when the connection was lost. */
  reasonId: z.int().optional(),
  reconnecting: z.boolean().optional(),
  serverName: z.string().optional(),
  /** Milliseconds since 1970. */
  timestamp: z.number(),
})
export type DisconnectNotice = z.infer<typeof DisconnectNoticeSchema>

export const HostMessageSchema = z.object({ serverName: z.string(), message: z.string() })
export type HostMessage = z.infer<typeof HostMessageSchema>

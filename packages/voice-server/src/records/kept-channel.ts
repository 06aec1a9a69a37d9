import type { Permissions } from './permission.ts'
import type { Properties } from './properties.ts'

/** What outlasts the server, if the channel is permanent. */
export type KeptChannel = {
  id: number
  properties: Readonly<Properties>
  passwordHash: string
  permissions: Permissions
  messages: readonly Message[]
  /** The database id of whoever has made it. The server's own have 0. */
  makerId: number
}

export type Message = { timestamp: number; senderName: string; senderUid: string; text: string }

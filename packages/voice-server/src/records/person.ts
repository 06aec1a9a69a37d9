import type { MonthOfFiles } from './file-traffic.ts'
import type { Permissions } from './permission.ts'

/** What the server remembers of an identity from one visit to the next. */
export type Person = {
  databaseId: number
  uid: string
  nickname: string
  /** The last ones that others could take for somebody else. Whoever has had them keeps them. */
  rareNicknames?: readonly string[]
  description: string
  avatar: string
  createdAt: number
  lastConnectedAt: number
  connections: number
  lastAddress: string
  fileTraffic: MonthOfFiles
  serverGroups: Set<number>
  channelGroups: Map<number, number>
  permissions: Permissions
  /** What holds for this person in single channels alone. */
  channelPermissions: Map<number, Permissions>
}

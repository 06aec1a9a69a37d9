import { channelEdit } from './channel-edit.ts'
import { channelLists } from './channel-lists.ts'
import { channelPermissions } from './channel-permissions.ts'
import { chat } from './chat.ts'
import { clientEdit } from './client-edit.ts'
import { clientInfo } from './client-info.ts'
import type { Commands } from './command.ts'
import { connectionInfo } from './connection-info.ts'
import { files } from './files.ts'
import { movesKicksBans } from './moves-kicks-bans.ts'
import { serverSettings } from './server-settings.ts'

/** Every command that clients on the server can send. */
export const COMMANDS: Commands = {
  ...channelEdit,
  ...channelLists,
  ...channelPermissions,
  ...chat,
  ...clientEdit,
  ...clientInfo,
  ...connectionInfo,
  ...files,
  ...movesKicksBans,
  ...serverSettings,
}

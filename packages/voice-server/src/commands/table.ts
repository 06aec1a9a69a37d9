import { bans } from './bans.ts'
import { channelEdit } from './channel-edit.ts'
import { channelLists } from './channel-lists.ts'
import { chat } from './chat.ts'
import { clientDatabase } from './client-database.ts'
import { clientEdit } from './client-edit.ts'
import { clientInfo } from './client-info.ts'
import type { Commands } from './command.ts'
import { complaints } from './complaints.ts'
import { connectionInfo } from './connection-info.ts'
import { files } from './files.ts'
import { groupMembers } from './group-members.ts'
import { groups } from './groups.ts'
import { movesAndKicks } from './moves-and-kicks.ts'
import { musicBots } from './music-bots.ts'
import { offlineMessages } from './offline-messages.ts'
import { permissionList } from './permission-list.ts'
import { permissionOverview } from './permission-overview.ts'
import { permissionValues } from './permission-values.ts'
import { playlistPowers } from './playlist-powers.ts'
import { playlists } from './playlists.ts'
import { privilegeKeys } from './privilege-keys.ts'
import { queryLogins } from './query-logins.ts'
import { serverLog } from './server-log.ts'
import { serverSettings } from './server-settings.ts'
import { temporaryPasswords } from './temporary-passwords.ts'
import { video } from './video.ts'

/** Every command that clients on the server can send. */
export const COMMANDS: Commands = {
  ...bans,
  ...channelEdit,
  ...channelLists,
  ...chat,
  ...clientDatabase,
  ...clientEdit,
  ...clientInfo,
  ...complaints,
  ...connectionInfo,
  ...files,
  ...groupMembers,
  ...groups,
  ...movesAndKicks,
  ...musicBots,
  ...offlineMessages,
  ...permissionList,
  ...permissionOverview,
  ...permissionValues,
  ...playlistPowers,
  ...playlists,
  ...privilegeKeys,
  ...queryLogins,
  ...serverLog,
  ...serverSettings,
  ...temporaryPasswords,
  ...video,
}

import { combine } from '@brondal/shared/subjects/combine.ts'
import { about } from './about/requests.ts'
import { bookmarks } from './bookmarks/requests.ts'
import { files } from './chosen-files/requests.ts'
import { serverTabs } from './connections/requests.ts'
import { forum } from './forum/requests.ts'
import { hotkeys } from './hotkeys/requests.ts'
import { identities } from './identity/requests.ts'
import { language } from './language/requests.ts'
import { legacyInstalls } from './legacy-installs/requests.ts'
import { links } from './links/requests.ts'
import { logging } from './logging/requests.ts'
import { mainWindow } from './main-window/requests.ts'
import { media } from './media/requests.ts'
import { contextMenus } from './menus/requests.ts'
import { nativeStatus } from './native-status/requests.ts'
import { news } from './news/requests.ts'
import { pictures } from './pictures/requests.ts'
import { plugins } from './plugins/requests.ts'
import { preferences } from './preferences/requests.ts'
import { reports } from './reports/requests.ts'
import { openersOf } from './requests/openers.ts'
import { avatars } from './server/avatars/requests.ts'
import { bans } from './server/bans/requests.ts'
import { channelDescription } from './server/channel-description/requests.ts'
import { channelEdit } from './server/channel-edit/requests.ts'
import { channelFiles } from './server/channel-files/requests.ts'
import { channels } from './server/channels/requests.ts'
import { chat } from './server/chat/requests.ts'
import { clientDatabase } from './server/client-database/requests.ts'
import { complaints } from './server/complaints/requests.ts'
import { connectionInfo } from './server/connection-info/requests.ts'
import { infoPanel } from './server/info-panel/requests.ts'
import { moderation } from './server/moderation/requests.ts'
import { musicBots } from './server/music-bots/requests.ts'
import { offlineMessages } from './server/offline-messages/requests.ts'
import { ownClient } from './server/own-client/requests.ts'
import { permissions } from './server/permissions/requests.ts'
import { pokes } from './server/pokes/requests.ts'
import { privilegeKeys } from './server/privilege-keys/requests.ts'
import { queryLogins } from './server/query-logins/requests.ts'
import { serverEdit } from './server/server-edit/requests.ts'
import { serverIcons } from './server/server-icons/requests.ts'
import { serverLog } from './server/server-log/requests.ts'
import { temporaryPasswords } from './server/temporary-passwords/requests.ts'
import { channelVideo } from './server/video/requests.ts'
import { watchTogether } from './server/watch-together/requests.ts'
import { serverList } from './server-list/requests.ts'
import { serverNicknames } from './server-nicknames/requests.ts'
import type { SessionFollower } from './session/followers.ts'
import type { ServerRequestHandlers, ServerSubject } from './session/subject.ts'
import { soundPacks } from './sound-packs/requests.ts'
import { spatialVoice } from './spatial-voice/requests.ts'
import { themes } from './themes/requests.ts'
import { tray } from './tray/requests.ts'
import { updates } from './updates/requests.ts'
import { videoSearch } from './video-search/requests.ts'
import { voice } from './voice/requests.ts'
import { voipBlacklist } from './voip-blacklist/requests.ts'

/** Everything that people can do, one line a subject. */
export const SUBJECTS = {
  serverTabs,
  channels,
  channelEdit,
  channelDescription,
  channelFiles,
  chat,
  infoPanel,
  moderation,
  ownClient,
  avatars,
  pokes,
  serverEdit,
  serverIcons,
  permissions,
  bans,
  clientDatabase,
  privilegeKeys,
  queryLogins,
  complaints,
  offlineMessages,
  temporaryPasswords,
  serverLog,
  connectionInfo,
  musicBots,
  channelVideo,
  watchTogether,

  media,
  videoSearch,
  voice,
  spatialVoice,
  soundPacks,
  themes,
  pictures,
  plugins,
  hotkeys,
  identities,
  forum,
  bookmarks,
  serverNicknames,
  serverList,
  voipBlacklist,
  news,
  nativeStatus,
  preferences,
  language,
  about,
  files,
  links,
  logging,
  reports,
  updates,
  legacyInstalls,
  contextMenus,
  mainWindow,
  tray,
}

/** What follows the session of every server. */
export const FOLLOWERS: readonly SessionFollower[] = Object.values<ServerSubject>(SUBJECTS)

type Requests<Subjects> = {
  [Name in keyof Subjects]: (Subjects[Name] extends { requests: infer Handlers } ? Handlers : object) &
    (Subjects[Name] extends { windows: infer Windows } ? Openers<keyof Windows> : object)
}
type Openers<Names> = Pick<ServerRequestHandlers, Names & keyof ServerRequestHandlers>

/** Two subjects that claim the same request do not compile. */
export const HANDLERS: ServerRequestHandlers = combine(
  Object.fromEntries(
    Object.entries<ServerSubject>(SUBJECTS).map(([name, { requests, windows }]) => [
      name,
      { ...openersOf(windows), ...requests },
    ]),
  ) as Requests<typeof SUBJECTS>,
)

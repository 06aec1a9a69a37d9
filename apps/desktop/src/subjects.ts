import { combine } from '@brondal/shared/subjects/combine.ts'
import { about } from './about/subject.ts'
import { bookmarks } from './bookmarks/subject.ts'
import { files } from './chosen-files/subject.ts'
import { serverTabs } from './connections/subject.ts'
import { forum } from './forum/subject.ts'
import { hotkeys } from './hotkeys/subject.ts'
import { identities } from './identity/subject.ts'
import { language } from './language/subject.ts'
import { legacyInstalls } from './legacy-installs/subject.ts'
import { links } from './links/subject.ts'
import { logging } from './logging/subject.ts'
import { mainWindow } from './main-window/subject.ts'
import { media } from './media/subject.ts'
import { contextMenus } from './menus/subject.ts'
import { nativeStatus } from './native-status/subject.ts'
import { news } from './news/subject.ts'
import { pictures } from './pictures/subject.ts'
import { plugins } from './plugins/subject.ts'
import { preferences } from './preferences/subject.ts'
import { reports } from './reports/subject.ts'
import { openersOf } from './requests/openers.ts'
import { avatars } from './server/avatars/subject.ts'
import { bans } from './server/bans/subject.ts'
import { channelDescription } from './server/channel-description/subject.ts'
import { channelEdit } from './server/channel-edit/subject.ts'
import { channelFiles } from './server/channel-files/subject.ts'
import { channels } from './server/channels/subject.ts'
import { chat } from './server/chat/subject.ts'
import { clientDatabase } from './server/client-database/subject.ts'
import { complaints } from './server/complaints/subject.ts'
import { connectionInfo } from './server/connection-info/subject.ts'
import { infoPanel } from './server/info-panel/subject.ts'
import { moderation } from './server/moderation/subject.ts'
import { musicBots } from './server/music-bots/subject.ts'
import { offlineMessages } from './server/offline-messages/subject.ts'
import { ownClient } from './server/own-client/subject.ts'
import { permissions } from './server/permissions/subject.ts'
import { pokes } from './server/pokes/subject.ts'
import { privilegeKeys } from './server/privilege-keys/subject.ts'
import { queryLogins } from './server/query-logins/subject.ts'
import { serverEdit } from './server/server-edit/subject.ts'
import { serverIcons } from './server/server-icons/subject.ts'
import { serverLog } from './server/server-log/subject.ts'
import { temporaryPasswords } from './server/temporary-passwords/subject.ts'
import { channelVideo } from './server/video/subject.ts'
import { watchTogether } from './server/watch-together/subject.ts'
import { serverList } from './server-list/subject.ts'
import { serverNicknames } from './server-nicknames/subject.ts'
import type { SessionFollower } from './session/followers.ts'
import type { ServerRequestHandlers, ServerSubject } from './session/subject.ts'
import { soundPacks } from './sound-packs/subject.ts'
import { spatialVoice } from './spatial-voice/subject.ts'
import { themes } from './themes/subject.ts'
import { tray } from './tray/subject.ts'
import { updates } from './updates/subject.ts'
import { videoSearch } from './video-search/subject.ts'
import { voice } from './voice/subject.ts'
import { voipBlacklist } from './voip-blacklist/subject.ts'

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

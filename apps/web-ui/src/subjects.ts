/*
 * Joins the subjects of the program into one SUBJECTS object and passes its type down to the store
 * and the settings. The order of the keys matters at run time: chat handles an event before voice,
 * and voice before whisper, so moving a line can change what a later subject finds in the store.
 * The two module declarations at the end work for the type checker alone. Through them the lower
 * modules know each subject's fields without importing this module, which would close a circle, as
 * the subjects are imported here.
 */
import type { Combined } from '@brondal/shared/subjects/combine.ts'
import { about } from './about/subject.ts'
import { adminTools } from './admin-tools/subject.ts'
import { clientAudio } from './audio/subject.ts'
import { bans } from './bans/subject.ts'
import { bookmarks } from './bookmarks/subject.ts'
import { channelDescription } from './channel-description/subject.ts'
import { channelEdit } from './channel-edit/subject.ts'
import { channelFiles } from './channel-files/subject.ts'
import { channelTree } from './channel-tree/subject.ts'
import { channels } from './channels/subject.ts'
import { chat } from './chat/subject.ts'
import { clientDatabase } from './client-database/subject.ts'
import { connect } from './connect/subject.ts'
import { connectionInfo } from './connection-info/subject.ts'
import { contacts } from './contacts/subject.ts'
import { contextMenu } from './context-menu/subject.ts'
import { eventLog } from './event-log/subject.ts'
import { firstRun } from './first-run/subject.ts'
import { forum } from './forum/subject.ts'
import { hotkeys } from './hotkeys/subject.ts'
import { identities } from './identity/subject.ts'
import { invites } from './invites/subject.ts'
import { messagePresets } from './message-presets/subject.ts'
import { moderation } from './moderation/subject.ts'
import { musicBots } from './music-bots/subject.ts'
import { nativeStatus } from './native-status/subject.ts'
import { notifications } from './notifications/subject.ts'
import { offlineMessages } from './offline-messages/subject.ts'
import { permissions } from './permissions/subject.ts'
import { plugins } from './plugins/subject.ts'
import { pokes } from './pokes/subject.ts'
import { privilegeKeys } from './privilege-keys/subject.ts'
import { queryLogins } from './query-logins/subject.ts'
import { reports } from './reports/subject.ts'
import { selection } from './selection/subject.ts'
import { serverEdit } from './server-edit/subject.ts'
import { serverIcons } from './server-icons/subject.ts'
import { serverList } from './server-list/subject.ts'
import { soundPacks } from './sound-packs/subject.ts'
import { spatialVoice } from './spatial-voice/subject.ts'
import { statusBar } from './status-bar/subject.ts'
import type { AllSettings } from './store/all-subjects.ts'
import { handOver } from './store/hand-over.ts'
import { tabPrompts } from './text-input/tab-prompt.ts'
import { themes } from './theme/subject.ts'
import { subscriptions } from './toolbar/subscriptions.ts'
import { updates } from './updates/subject.ts'
import { video } from './video/subject.ts'
import { voice } from './voice/subject.ts'
import { watchTogether } from './watch-together/subject.ts'
import { whisper } from './whisper/subject.ts'

/** Everything that people can do in the pages, one line a subject. Each hears of an event after those above it. */
export const SUBJECTS = {
  connect,
  bookmarks,
  selection,
  channels,
  channelDescription,
  subscriptions,
  chat,
  voice,
  clientAudio,
  spatialVoice,
  contacts,
  whisper,
  moderation,
  bans,
  clientDatabase,
  privilegeKeys,
  queryLogins,
  adminTools,
  connectionInfo,
  musicBots,
  pokes,
  offlineMessages,
  eventLog,
  invites,
  about,
  updates,
  reports,
  contextMenu,
  handOver,
  forum,
  nativeStatus,
  video,
  watchTogether,
  tabPrompts,
  identities,
  firstRun,
  hotkeys,
  notifications,
  messagePresets,
  soundPacks,
  plugins,
  themes,
  statusBar,
  channelTree,
  channelFiles,
  channelEdit,
  serverEdit,
  serverList,
  serverIcons,
  permissions,
}

/** What lies below knows all this by its type alone. */
declare module './store/all-subjects.ts' {
  // Merges into the interface of the same name in that module. This works only while AllSubjects
  // stays an interface there and the path leads to the same module, since a type alias cannot be
  // extended from outside.
  interface AllSubjects {
    /**
     * `typeof` keeps the exact type of each subject. If SUBJECTS were annotated with a general
     * record of Subject, OwnOf, TargetsOf and SettingsOf could no longer infer the fields, dialog
     * targets and settings of a single one. A new line in SUBJECTS is included here without
     * further work.
     */
    list: typeof SUBJECTS
  }
}
declare module './settings/settings.ts' {
  // The same way down for the settings: their module gets the combined type from here and needs no
  // import of any subject. AllSettings and Combined are imported as types, so this adds nothing to
  // the running program.
  interface SubjectSettings {
    all: Combined<AllSettings>
  }
}

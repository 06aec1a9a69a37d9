import type { Combined } from '@brondal/shared/subjects/combine.ts'
import { about } from './about/store.ts'
import { adminTools } from './admin-tools/store.ts'
import { clientAudio } from './audio/store.ts'
import { bans } from './bans/store.ts'
import { bookmarks } from './bookmarks/store.ts'
import { channelDescription } from './channel-description/store.ts'
import { selection } from './channel-tree/selection.ts'
import { channels } from './channels/store.ts'
import { chat } from './chat/store.ts'
import { clientDatabase } from './client-database/store.ts'
import { connect } from './connect/store.ts'
import { connectionInfo } from './connection-info/store.ts'
import { contacts } from './contacts/store.ts'
import { contextMenu } from './context-menu/store.ts'
import { eventLog } from './event-log/store.ts'
import { forum } from './forum/store.ts'
import { invites } from './invites/store.ts'
import { handOver } from './main-window/hand-over.ts'
import { moderation } from './moderation/store.ts'
import { musicBots } from './music-bots/store.ts'
import { nativeStatus } from './native-status/store.ts'
import { offlineMessages } from './offline-messages/store.ts'
import { pokes } from './pokes/store.ts'
import { privilegeKeys } from './privilege-keys/store.ts'
import { queryLogins } from './query-logins/store.ts'
import type { ActiveTabStore } from './store/active-tab.ts'
import type { BootstrapStore } from './store/bootstrap.ts'
import type { DialogStore } from './store/dialogs.ts'
import type { OwnOf, TargetsOf } from './store/subject.ts'
import { subscriptions } from './toolbar/subscriptions.ts'
import { video } from './video/store.ts'
import { voice } from './voice/store.ts'
import { whisper } from './whisper/store.ts'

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
  contextMenu,
  handOver,
  forum,
  nativeStatus,
  video,
}

type Subjects = typeof SUBJECTS
export type Stores = { [Name in keyof Subjects]: OwnOf<Subjects[Name]> }

/** What each dialog is opened with, by its field of the store. */
export type DialogTargets = Combined<{ [Name in keyof Subjects]: TargetsOf<Subjects[Name]> }>

/** What a window knows, and all that people can do there. */
export type ClientStore = ActiveTabStore & BootstrapStore & DialogStore & Combined<Stores>

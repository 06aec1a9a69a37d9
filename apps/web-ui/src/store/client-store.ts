import { create } from 'zustand'
import { createAccount } from './account.ts'
import { emptyView } from './active-tab.ts'
import { createBootstrap } from './bootstrap.ts'
import { createChatTabs } from './chat-tabs.ts'
import { createConnectLinks } from './connect-links.ts'
import { createConnections } from './connections.ts'
import { createContextActions } from './context-actions/dispatch.ts'
import { createDialogs } from './dialogs.ts'
import { createEventLog } from './event-log.ts'
import { createInviteLink } from './invite-link.ts'
import { createModeration } from './moderation.ts'
import { createMoves } from './moves.ts'
import { createMusicBots } from './music-bots.ts'
import { withdrawPrompt } from './prompts.ts'
import { createSelection } from './selection.ts'
import { withoutStaleTargets } from './stale-targets.ts'
import type { ClientState, ClientStore } from './state.ts'
import { createVoice } from './voice.ts'

/** What a window knows before it has asked the main process. */
export function initialState(): ClientState {
  return {
    ...emptyView(),

    connections: [],
    activeConnectionId: null,
    chatByConnection: {},
    collapsedTreeNodes: [],
    writingAsked: 0,
    eventLog: [],
    forumIdentity: null,
    forumBadgesRevision: 0,
    bookmarks: [],
    voiceState: {
      muted: false,
      deafened: false,
      inputDeviceId: 'default',
      outputDeviceId: 'default',
      voiceActivation: false,
      pushToTalk: true,
      pttHeld: false,
      activationThreshold: 50,
      micElsewhereActive: false,
      nativeVoice: false,
      whisperHeld: false,
    },
    recording: false,
    unreadOfflineMessages: 0,

    connectDialogOpen: false,
    bookmarkDialogOpen: false,
    bookmarkFocusId: null,
    whisperListsDialogOpen: false,
    contactsDialogOpen: false,
    contactsDialogFocusUniqueId: null,
    uiToast: null,
    channelPasswordRequest: null,
    channelPasswordError: null,
    pokeSendTarget: null,
    kickRequest: null,
    banRequest: null,
    receivedPokes: [],
    disconnectNotice: null,
    banListOpen: false,
    adminTool: null,
    clientDbListOpen: false,
    privilegeKeyManagerOpen: false,
    privilegeKeyUseOpen: false,
    privilegeKeyPrompts: [],
    aboutOpen: false,
    changelogOpen: false,
    inviteFriendOpen: false,
    inviteFriendChannelId: null,
    problemReportOpen: false,
    featureRequestOpen: false,
    spatial3dOpen: false,
    serverConnectionInfoOpen: false,
    clientConnectionInfoTarget: null,
    queryManageOpen: false,
    echoTestOpen: false,
    echoTestActive: false,
    volumeDialogTarget: null,
    channelDescriptionPreview: null,
  }
}

/** Every window has a store of its own. */
export function createClientStore() {
  const store = create<ClientStore>()((set, get) => ({
    ...initialState(),
    ...createDialogs(set),
    ...createBootstrap(set, get),
    ...createEventLog(set, get),
    ...createConnections(set, get),
    ...createConnectLinks(set, get),
    ...createAccount(set),
    ...createSelection(set, get),
    ...createMoves(set, get),
    ...createMusicBots(set, get),
    ...createChatTabs(set, get),
    ...createVoice(set, get),
    ...createModeration(set, get),
    ...createInviteLink(get),
    ...createContextActions(set, get),
  }))
  store.subscribe(({ activeConnectionId }, before) => {
    if (activeConnectionId === before.activeConnectionId) return
    withdrawPrompt()
    store.setState(withoutStaleTargets)
  })
  return store
}

/** What this window knows of the servers, and all that people can do there. */
export const useClientStore = createClientStore()

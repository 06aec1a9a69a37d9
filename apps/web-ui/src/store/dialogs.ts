import type { ClientState, DialogActions, SetClientState } from './state.ts'

const TOAST_MS = 3200

type Flag = {
  [Field in keyof ClientState]: ClientState[Field] extends boolean ? Field : never
}[keyof ClientState]

/** Which dialogs and notices of the main window are open, and for whom. */
export function createDialogs(set: SetClientState): DialogActions {
  let toastTimer: ReturnType<typeof setTimeout> | undefined
  const opens = (field: Flag) => (open: boolean) => set({ [field]: open })

  return {
    setConnectDialogOpen: opens('connectDialogOpen'),
    setWhisperListsDialogOpen: opens('whisperListsDialogOpen'),
    setBanListOpen: opens('banListOpen'),
    setClientDbListOpen: opens('clientDbListOpen'),
    setPrivilegeKeyManagerOpen: opens('privilegeKeyManagerOpen'),
    setPrivilegeKeyUseOpen: opens('privilegeKeyUseOpen'),
    setAboutOpen: opens('aboutOpen'),
    setChangelogOpen: opens('changelogOpen'),
    setProblemReportOpen: opens('problemReportOpen'),
    setFeatureRequestOpen: opens('featureRequestOpen'),
    setSpatial3dOpen: opens('spatial3dOpen'),
    setServerConnectionInfoOpen: opens('serverConnectionInfoOpen'),
    setQueryManageOpen: opens('queryManageOpen'),
    setEchoTestActive: opens('echoTestActive'),
    setRecording: opens('recording'),

    setBookmarkDialogOpen(open, focusBookmarkId) {
      set({ bookmarkDialogOpen: open, bookmarkFocusId: (open && focusBookmarkId) || null })
    },
    setContactsDialogOpen(open, focusUniqueId) {
      set({ contactsDialogOpen: open, contactsDialogFocusUniqueId: (open && focusUniqueId?.trim()) || null })
    },
    setInviteFriendOpen(open, channelId) {
      set({ inviteFriendOpen: open, inviteFriendChannelId: (open && channelId) || null })
    },
    setEchoTestOpen(open) {
      set(open ? { echoTestOpen: true } : { echoTestOpen: false, echoTestActive: false })
    },

    setAdminTool: (adminTool) => set({ adminTool }),
    setUnreadOfflineMessages: (count) => set({ unreadOfflineMessages: Math.max(0, count) }),
    dismissPrivilegeKeyPrompt(connectionId) {
      set(({ privilegeKeyPrompts }) => ({
        privilegeKeyPrompts: privilegeKeyPrompts.filter((prompt) => prompt.connectionId !== connectionId),
      }))
    },
    setClientConnectionInfoTarget: (clientConnectionInfoTarget) => set({ clientConnectionInfoTarget }),
    openVolumeDialog: (volumeDialogTarget) => set({ volumeDialogTarget }),
    clearVolumeDialog: () => set({ volumeDialogTarget: null }),
    openPokeSend: (pokeSendTarget) => set({ pokeSendTarget }),
    setChannelDescriptionPreview(channelId, text, connectionId) {
      const isShown = channelId !== '' && text !== null
      set({
        channelDescriptionPreview: isShown ? { channelId, text, connectionId: connectionId ?? null } : null,
      })
    },

    clearChannelPasswordRequest: () => set({ channelPasswordRequest: null, channelPasswordError: null }),
    clearPokeSendTarget: () => set({ pokeSendTarget: null }),
    clearKickRequest: () => set({ kickRequest: null }),
    clearBanRequest: () => set({ banRequest: null }),
    clearDisconnectNotice: () => set({ disconnectNotice: null }),
    clearReceivedPokes: () => set({ receivedPokes: [] }),

    showToast(message) {
      const uiToast = message.trim()
      if (!uiToast) return
      set({ uiToast })
      clearTimeout(toastTimer)
      toastTimer = setTimeout(() => set({ uiToast: null }), TOAST_MS)
    },
  }
}

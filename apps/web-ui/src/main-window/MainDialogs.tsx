import type { ComponentType } from 'react'
import { DisconnectNoticeDialog } from '../connect/DisconnectNoticeDialog.tsx'
import { NicknamePromptHost } from '../connect/NicknamePromptHost.tsx'
import { BanClientDialog } from '../moderation/BanClientDialog.tsx'
import { ChannelPasswordDialog } from '../moderation/ChannelPasswordDialog.tsx'
import { KickReasonDialog } from '../moderation/KickReasonDialog.tsx'
import type { DialogState } from '../store/state.ts'
import { UiToast } from './UiToast.tsx'

/** By the field of the store that opens each. They draw nothing until then. */
const MAIN_DIALOGS: { [Field in keyof DialogState]?: ComponentType } = {
  channelPasswordRequest: ChannelPasswordDialog,
  kickRequest: KickReasonDialog,
  banRequest: BanClientDialog,
  disconnectNotice: DisconnectNoticeDialog,
  uiToast: UiToast,
}

/** Whether the feature behind a dialog exists. Menus leave out all others. */
export const isDialogOffered = (field: keyof DialogState): boolean => field in MAIN_DIALOGS

export function MainDialogs() {
  return (
    <>
      {Object.entries(MAIN_DIALOGS).map(([field, Dialog]) => (
        <Dialog key={field} />
      ))}
      <NicknamePromptHost />
    </>
  )
}

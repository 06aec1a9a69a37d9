/*
 * Draws a description from another window as formatted text in a floating dialog of the main
 * window. Selecting another channel or showing the info panel hides the dialog without calling
 * `onClose`, so the preview appears again once its channel is selected and the panel is hidden.
 */
import type { ChannelDescriptionPreviewEvent } from '@brondal/shared/channel-description/records.ts'
import { ChatBbcodeText } from '../chat/markup/ChatBbcodeText.tsx'
import { FloatingDialog } from '../dialogs/FloatingDialog.tsx'
import { useT } from '../i18n/I18nProvider.tsx'
import { useViewPreferences } from '../settings/view-preferences.ts'
import { useClientStore } from '../store/client-store.ts'
import type { DialogProps } from '../store/subject.ts'
import { findNode } from '../store/walk-tree.ts'
import './channel-description.css'

/** There as long as its channel is selected, and only where the info panel does not show it. */
export function ChannelDescriptionPreview({
  target: { connectionId, channelId, description },
  onClose,
}: DialogProps<ChannelDescriptionPreviewEvent>) {
  const t = useT()
  const [{ showInfoPanel }] = useViewPreferences()
  // Channel ids can repeat between servers, so the tab has to match as well. A preview without a
  // `connectionId` fits whichever tab is shown.
  const isShown = useClientStore(
    ({ activeConnectionId, selectedNodeId }) =>
      selectedNodeId === channelId && (!connectionId || connectionId === activeConnectionId),
  )
  const name = useClientStore(({ tree }) => findNode(tree, channelId)?.name)
  return (
    isShown &&
    !showInfoPanel && (
      <FloatingDialog title={`${t('channelDescription.preview')}: ${name}`} width={420} onClose={onClose}>
        <div className="description-preview selectable">
          <ChatBbcodeText text={description} enabled detectUrls />
        </div>
      </FloatingDialog>
    )
  )
}

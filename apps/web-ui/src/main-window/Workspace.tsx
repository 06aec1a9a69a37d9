import { useLayoutEffect } from 'react'
import { ChannelTreePanel } from '../channel-tree/ChannelTreePanel.tsx'
import { ChatPanel } from '../chat/ChatPanel.tsx'
import { InfoPanel } from '../info-panel/InfoPanel.tsx'
import { BelowServerBanner } from '../info-panel/ServerBanner.tsx'
import { holdLetters } from '../keyboard/early-letters.ts'
import { FaultBoundary } from '../page/FaultBoundary.tsx'
import { useViewPreferences } from '../settings/view-preferences.ts'
import { useClientStore } from '../store/client-store.ts'
import { NoServer } from './NoServer.tsx'
import { ResizableSplit } from './ResizableSplit.tsx'

/** The channel tree beside the details of what is selected in it, and the chat below them. */
export function Workspace() {
  const [{ showInfoPanel, channelTreePoppedOut }] = useViewPreferences()
  const isConnected = useClientStore((state) => state.connectionState === 'connected')
  const isConnecting = useClientStore(({ connectionState }) =>
    ['connecting', 'reconnecting'].includes(connectionState),
  )
  const hasTab = useClientStore((state) => state.connections.length > 0)
  /** A server that was lost is still known. */
  const isKnown = useClientStore((state) => state.serverInfo !== null)
  const isChatToCome = isConnecting && !hasTab
  useLayoutEffect(() => (isChatToCome ? holdLetters() : undefined), [isChatToCome])
  if (!hasTab || !(isConnected || isConnecting)) return <NoServer />

  const tree = channelTreePoppedOut ? null : (
    <BelowServerBanner>
      <FaultBoundary>
        <ChannelTreePanel />
      </FaultBoundary>
    </BelowServerBanner>
  )
  const left = isConnected ? tree : <NoServer />
  const right =
    showInfoPanel && (isConnected || isKnown) ? (
      <FaultBoundary>
        <InfoPanel />
      </FaultBoundary>
    ) : null
  return (
    <ResizableSplit direction="vertical" min={65} max={92} persistKey="brd2.layout.chatSplit">
      {left || right ? (
        <ResizableSplit direction="horizontal" min={20} max={45} persistKey="brd2.layout.treeInfoSplit">
          {left}
          {right}
        </ResizableSplit>
      ) : null}
      <FaultBoundary>
        <ChatPanel />
      </FaultBoundary>
    </ResizableSplit>
  )
}

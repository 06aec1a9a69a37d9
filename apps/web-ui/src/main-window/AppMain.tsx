import { useEffect } from 'react'
import { ChannelTreePanel } from '../channel-tree/ChannelTreePanel.tsx'
import { ChatPanel } from '../chat/ChatPanel.tsx'
import { NicknamePromptHost } from '../connect/NicknamePromptHost.tsx'
import { StoreDialogs } from '../dialogs/StoreDialogs.tsx'
import { bootstrapAppLanguage } from '../i18n/language.ts'
import { MenuBar } from '../menu-bar/MenuBar.tsx'
import { StatusBar } from '../status-bar/StatusBar.tsx'
import { useClientStore } from '../store/client-store.ts'
import { Toolbar } from '../toolbar/Toolbar.tsx'
import './app-main.css'
import { ConnectionTabs } from './ConnectionTabs.tsx'
import { NoServer } from './NoServer.tsx'
import { ResizableSplit } from './ResizableSplit.tsx'
import { UiToast } from './UiToast.tsx'
import { useViewPreferences } from './view-preferences.ts'

/** The main window. It is there at once, and fills as the main process answers. */
export function AppMain() {
  const [{ showToolbar, showServerTabs, showStatusBar, channelTreePoppedOut }] = useViewPreferences()

  useEffect(() => {
    bootstrapAppLanguage().catch(console.error)
    useClientStore.getState().bootstrap().catch(console.error)
  }, [])

  return (
    <div className="app-main">
      <MenuBar />
      {showToolbar && <Toolbar />}
      {showServerTabs && <ConnectionTabs />}
      <main>
        <Workspace isTreeElsewhere={channelTreePoppedOut} />
      </main>
      {showStatusBar && <StatusBar />}
      <StoreDialogs />
      <NicknamePromptHost />
      <UiToast />
    </div>
  )
}

/** The channel tree beside the chat. Without the tree, the chat has all the room. */
function Workspace({ isTreeElsewhere }: { isTreeElsewhere: boolean }) {
  const hasServer = useClientStore(
    ({ connections, connectionState }) =>
      connections.length > 0 && !['disconnected', 'error'].includes(connectionState),
  )
  const hasTree = useClientStore(({ tree }) => tree.length > 0)
  if (!hasServer) return <NoServer />
  const tree = isTreeElsewhere ? null : <ChannelTreePanel />
  return (
    <ResizableSplit direction="horizontal" min={20} max={45} persistKey="brd2.layout.treeInfoSplit">
      {hasTree ? tree : <NoServer />}
      <ChatPanel />
    </ResizableSplit>
  )
}

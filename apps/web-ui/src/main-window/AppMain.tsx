import { useEffect } from 'react'
import { startAudio } from '../audio/startup-preferences.ts'
import { useFirstFocus } from '../dialogs/first-focus.ts'
import { StoreDialogs } from '../dialogs/StoreDialogs.tsx'
import { SetupOrchestrator } from '../first-run/SetupOrchestrator.tsx'
import { bootstrapAppLanguage } from '../i18n/language.ts'
import { MenuBar } from '../menu-bar/MenuBar.tsx'
import { StatusBar } from '../status-bar/StatusBar.tsx'
import { useClientStore } from '../store/client-store.ts'
import { Toolbar } from '../toolbar/Toolbar.tsx'
import { OwnBroadcasts } from '../video/own/OwnBroadcasts.tsx'
import { ShareButtons } from '../video/own/ShareButtons.tsx'
import { ChannelVideo } from '../video/watching/ChannelVideo.tsx'
import { VoiceSession } from '../voice/VoiceSession.tsx'
import { WatchTogether } from '../watch-together/WatchTogether.tsx'
import { WhisperHotkeyController } from '../whisper/WhisperHotkeyController.tsx'
import { HotkeyController } from './HotkeyController.tsx'
import './app-main.css'
import { UiToast } from '../dialogs/UiToast.tsx'
import { useViewPreferences } from '../settings/view-preferences.ts'
import { ConnectionTabs } from './ConnectionTabs.tsx'
import { useKeyboardInChat } from './keyboard-place.ts'
import { Workspace } from './Workspace.tsx'
import { useWindowLayout } from './window-layout.ts'

/** The main window. It is there at once, and fills as the main process answers. */
export function AppMain() {
  const [{ showToolbar, showServerTabs, showStatusBar }] = useViewPreferences()

  useWindowLayout()
  useKeyboardInChat()
  // From there people go on to a server, also after a first question.
  useFirstFocus('.server-state .primary')
  useEffect(() => {
    bootstrapAppLanguage().catch(console.error)
    startAudio()
    useClientStore.getState().bootstrap().catch(console.error)
  }, [])

  return (
    <div className="app-main">
      {/* It comes first: no other part hears of a key before it is clear what people are asked. */}
      <SetupOrchestrator />
      {/* Menus must not take what is pressed to talk, or written meanwhile. */}
      <HotkeyController />
      <MenuBar />
      {showToolbar && (
        <Toolbar>
          <ShareButtons />
        </Toolbar>
      )}
      {showServerTabs && <ConnectionTabs />}
      <OwnBroadcasts />
      <ChannelVideo />
      <WatchTogether />
      <main>
        <Workspace />
      </main>
      {showStatusBar && <StatusBar />}
      <StoreDialogs />
      <VoiceSession />
      <WhisperHotkeyController />
      <UiToast />
    </div>
  )
}

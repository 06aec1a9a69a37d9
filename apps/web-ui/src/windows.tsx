import type { ComponentType } from 'react'
import { isTalkKey } from './hotkeys/talk-key.ts'
import { writeWhileTalking } from './keyboard/write-while-talking.ts'
import { AppMain } from './main-window/AppMain.tsx'
import { HotkeyController } from './main-window/HotkeyController.tsx'
import { useKeyboardInMainWindow } from './main-window/keyboard-place.ts'
import { inPinnedWindow } from './PinnedWindow.tsx'
import { AppBootGate } from './page/AppBootGate.tsx'
import { findRoute } from './page/window-route.ts'
import type { WindowView } from './store/subject.ts'
import { SUBJECTS } from './subjects.ts'

const WINDOWS: Record<string, WindowView> = Object.assign(
  {
    settings: {
      load: async () => (await import('./settings-window/SettingsWindow.tsx')).loadSettingsWindow(),
    },
  },
  ...Object.values(SUBJECTS).map(({ windows }) => windows),
)

/**
 * The window's root view, which keeps its route: a later fragment only changes the parameters. It is there before
 * React begins, because React shows what comes after an empty picture only 300 ms later.
 */
export async function loadRoot(): Promise<ComponentType> {
  const routes = Object.entries(WINDOWS).map(([name, view]) => ({ name, ...view }))
  const route = findRoute(routes, window.location.hash)
  if (!route) return MainView
  // People hold a key to talk whichever window they are in.
  writeWhileTalking(isTalkKey)
  const View = await route.load()
  if (route.hasHotkeys) return withHotkeys(View)
  return route.belongsToTab ? inPinnedWindow(View) : View
}

const withHotkeys = (View: ComponentType): ComponentType =>
  function WindowWithHotkeys() {
    useKeyboardInMainWindow()
    return (
      <>
        <HotkeyController />
        <View />
      </>
    )
  }

/** Part of the first script, so that the start of the application waits for no other. */
function MainView() {
  return (
    <AppBootGate>
      <AppMain />
    </AppBootGate>
  )
}

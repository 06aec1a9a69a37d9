import type { ComponentType } from 'react'
import { AppMain } from '../main-window/AppMain.tsx'
import { AppBootGate } from './AppBootGate.tsx'
import { findRoute, type WindowRoute } from './window-route.ts'

const ROUTES: (WindowRoute & { load(): Promise<ComponentType> })[] = [
  {
    name: 'channel-tree',
    load: async () => (await import('../channel-tree/ChannelTreeWindow.tsx')).ChannelTreeWindow,
  },
  {
    name: 'connect',
    exact: true,
    load: async () => (await import('../connect/ConnectWindow.tsx')).ConnectWindow,
  },
]

/**
 * The window's root view, which keeps its route: a later fragment only changes the parameters. It is there before
 * React begins, because React shows what comes after an empty picture only 300 ms later.
 */
export async function loadRoot(): Promise<ComponentType> {
  return findRoute(ROUTES, window.location.hash)?.load() ?? MainView
}

/** Part of the first script, so that the start of the application waits for no other. */
function MainView() {
  return (
    <AppBootGate>
      <AppMain />
    </AppBootGate>
  )
}

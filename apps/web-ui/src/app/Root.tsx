import { type ComponentType, lazy, Suspense } from 'react'
import { AppBootGate } from './AppBootGate.tsx'
import { findRoute, type WindowRoute } from './window-route.ts'

const AppMain = lazy(async () => ({ default: (await import('../main-window/AppMain.tsx')).AppMain }))

const ROUTES: (WindowRoute & { View: ComponentType })[] = [
  {
    name: 'channel-tree',
    View: lazy(async () => ({
      default: (await import('../channel-tree/ChannelTreeWindow.tsx')).ChannelTreeWindow,
    })),
  },
  {
    name: 'connect',
    exact: true,
    View: lazy(async () => ({ default: (await import('../connect/ConnectWindow.tsx')).ConnectWindow })),
  },
]

// A window keeps its route: a later fragment only changes the parameters.
const route = findRoute(ROUTES, window.location.hash)

export function Root() {
  return (
    <Suspense>
      {route ? (
        <route.View />
      ) : (
        <AppBootGate>
          <AppMain />
        </AppBootGate>
      )}
    </Suspense>
  )
}

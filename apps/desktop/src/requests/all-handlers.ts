import { serverTabRequests } from '../connections/forward/requests.ts'
import type { AppServices } from '../services/app-services.ts'
import type { AppWindows } from '../windows/app-windows.ts'
import { applicationHandlers } from './application.ts'
import { bookmarkHandlers } from './bookmarks.ts'
import { contextMenuHandlers } from './context-menu.ts'
import { fileHandlers } from './files.ts'
import { identityHandlers } from './identities.ts'
import { preferenceHandlers } from './preferences.ts'
import type { RequestHandlers } from './register.ts'
import { windowHandlers } from './windows.ts'

export function allHandlers(services: AppServices, windows: AppWindows): RequestHandlers {
  const serverTabs: RequestHandlers = serverTabRequests(services.connection, services.chat)
  return {
    ...serverTabs,
    ...identityHandlers(services),
    ...bookmarkHandlers(services),
    ...preferenceHandlers(services, windows),
    ...applicationHandlers(services),
    ...fileHandlers,
    ...windowHandlers(services, windows),
    ...contextMenuHandlers(serverTabs['serverIcons.resolve']),
  }
}

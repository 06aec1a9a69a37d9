import { app, safeStorage } from '@brondal/shell/index.ts'
import { loadAppVersion } from '../about/about.ts'
import { BookmarkService } from '../bookmarks/service.ts'
import type { ConnectionService } from '../connections/operations.ts'
import { createConnectionService } from '../connections/service.ts'
import { IdentityService } from '../identity/identity-service.ts'
import { AutostartService } from '../preferences/autostart.ts'
import { StatusBarDisplayPreferencesService } from '../preferences/status-bar.ts'
import { UpdatePreferencesService } from '../preferences/updates.ts'
import { ViewPreferencesService } from '../preferences/view.ts'
import type { SessionFollower } from '../session/followers.ts'
import { broadcast } from '../windows/broadcast.ts'

/** Every service of the main process. They live as long as it does. */
export type AppServices = {
  identities: IdentityService
  /** There once the system's secret store has opened, which may have to ask the user for a password first. */
  bookmarks: Promise<BookmarkService>
  viewPreferences: ViewPreferencesService
  autostart: AutostartService
  statusBarDisplayPreferences: StatusBarDisplayPreferencesService
  updatePreferences: UpdatePreferencesService
  connection: ConnectionService
  /** As people see it. */
  version: string
}

export function createAppServices(
  settingsFolder: string,
  followers: readonly SessionFollower[],
): AppServices {
  const identities = new IdentityService(settingsFolder)
  const connection = createConnectionService({ identities, broadcast, settingsFolder, followers })
  return {
    identities,
    bookmarks: openBookmarks(settingsFolder),
    viewPreferences: new ViewPreferencesService(settingsFolder),
    autostart: new AutostartService(settingsFolder, autostartSystem()),
    statusBarDisplayPreferences: new StatusBarDisplayPreferencesService(settingsFolder),
    updatePreferences: new UpdatePreferencesService(settingsFolder),
    connection,
    version: loadAppVersion(),
  }
}

async function openBookmarks(settingsFolder: string): Promise<BookmarkService> {
  await safeStorage.ready(app.getName()).catch((error) => console.warn('[bookmarks]', error))
  if (!safeStorage.isEncryptionAvailable()) {
    console.warn('[bookmarks] no open secret store: new passwords are kept until the application ends')
  }
  return new BookmarkService(settingsFolder, safeStorage)
}

function autostartSystem(): ConstructorParameters<typeof AutostartService>[1] {
  return {
    platform: process.platform,
    isPackaged: app.isPackaged,
    executable: app.getPath('exe'),
    getLoginItem: (command) => app.getLoginItemSettings(command).openAtLogin,
    setLoginItem: (item) => app.setLoginItemSettings(item),
  }
}

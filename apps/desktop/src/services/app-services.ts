import { app, safeStorage } from '@brondal/shell/index.ts'
import { loadAppVersion } from '../about/about.ts'
import { BookmarkService } from '../bookmarks/service.ts'
import type { ConnectionService } from '../connections/operations.ts'
import { createConnectionService } from '../connections/service.ts'
import { createNativePptService, type NativePptService } from '../hotkeys/service.ts'
import { IdentityService } from '../identity/identity-service.ts'
import { AutostartService } from '../preferences/autostart.ts'
import { StatusBarDisplayPreferencesService } from '../preferences/status-bar.ts'
import { UpdatePreferencesService } from '../preferences/updates.ts'
import { ViewPreferencesService } from '../preferences/view.ts'
import { followVoices } from '../server/voice/follow.ts'
import type { SessionFollower } from '../session/followers.ts'
import { createNativeVoiceController } from '../voice/controller/controller.ts'
import { type AppVoice, createVoiceService } from '../voice/service.ts'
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
  voice: AppVoice
  hotkeys: NativePptService
  /** As people see it. */
  version: string
}

export function createAppServices(
  settingsFolder: string,
  followers: readonly SessionFollower[],
): AppServices {
  const identities = new IdentityService(settingsFolder)
  const connection = createConnectionService({
    identities,
    broadcast,
    settingsFolder,
    followers: [...followers, followVoices(() => voice)],
  })
  const controller = createNativeVoiceController()
  const voice = createVoiceService({ connection, broadcast, controller, settingsFolder })
  connection.onVoiceShutdown(async () => {
    await voice.endVoiceActivity()
    await controller.shutdown()
  })
  return {
    identities,
    bookmarks: openBookmarks(settingsFolder),
    viewPreferences: new ViewPreferencesService(settingsFolder),
    autostart: new AutostartService(settingsFolder, autostartSystem()),
    statusBarDisplayPreferences: new StatusBarDisplayPreferencesService(settingsFolder),
    updatePreferences: new UpdatePreferencesService(settingsFolder),
    connection,
    voice,
    hotkeys: createNativePptService(voice),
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
    startCommand: [app.getPath('exe'), ...process.argv.slice(1, 2)],
    getLoginItem: (command) => app.getLoginItemSettings(command).openAtLogin,
    setLoginItem: (item) => app.setLoginItemSettings(item),
  }
}

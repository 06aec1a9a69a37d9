import { app, safeStorage } from '@brondal/shell/index.ts'
import { loadAppVersion } from '../about/about.ts'
import { BookmarkService } from '../bookmarks/service.ts'
import type { ConnectionService } from '../connections/operations.ts'
import { createConnectionService } from '../connections/service.ts'
import { ForumService } from '../forum/service.ts'
import { createNativePptService, type NativePptService } from '../hotkeys/service.ts'
import { IdentityService } from '../identity/identity-service.ts'
import { NewsTickerService } from '../news/news-ticker.ts'
import { AutostartService } from '../preferences/autostart.ts'
import { StatusBarDisplayPreferencesService } from '../preferences/status-bar.ts'
import { UpdatePreferencesService } from '../preferences/updates.ts'
import { ViewPreferencesService } from '../preferences/view.ts'
import { followVoices } from '../server/voice/follow.ts'
import { ServerNicknameService } from '../server-nicknames/service.ts'
import type { SessionFollower } from '../session/followers.ts'
import type { SecretStore } from '../settings/secret-store.ts'
import { createNativeVoiceController } from '../voice/controller/controller.ts'
import { type AppVoice, createVoiceService } from '../voice/service.ts'
import { broadcast } from '../windows/broadcast.ts'

/** Every service of the main process. They live as long as it does. */
export type AppServices = {
  identities: IdentityService
  forum: ForumService
  /** There once the system has opened it, which may have to ask the user for a password first. */
  secretStore: Promise<SecretStore>
  /** They wait for the secret store. */
  bookmarks: Promise<BookmarkService>
  viewPreferences: ViewPreferencesService
  autostart: AutostartService
  statusBarDisplayPreferences: StatusBarDisplayPreferencesService
  updatePreferences: UpdatePreferencesService
  serverNicknames: ServerNicknameService
  newsTicker: NewsTickerService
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
  const secretStore = openSecretStore()
  const forum = new ForumService(settingsFolder, secretStore)
  forum.onChanged((account) => broadcast('forum.accountChanged', account))
  const serverNicknames = new ServerNicknameService(settingsFolder)
  const connection = createConnectionService({
    identities,
    forum,
    serverNicknames,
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
    forum,
    secretStore,
    bookmarks: secretStore.then((store) => new BookmarkService(settingsFolder, store)),
    viewPreferences: new ViewPreferencesService(settingsFolder),
    autostart: new AutostartService(settingsFolder, autostartSystem()),
    statusBarDisplayPreferences: new StatusBarDisplayPreferencesService(settingsFolder),
    updatePreferences: new UpdatePreferencesService(settingsFolder),
    serverNicknames,
    newsTicker: new NewsTickerService(),
    connection,
    voice,
    hotkeys: createNativePptService(voice),
    version: loadAppVersion(),
  }
}

async function openSecretStore(): Promise<SecretStore> {
  await safeStorage.ready(app.getName()).catch((error) => console.warn('[secrets]', error))
  if (!safeStorage.isEncryptionAvailable()) {
    console.warn('[secrets] no open secret store: new passwords and logins last until the application ends')
  }
  return safeStorage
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

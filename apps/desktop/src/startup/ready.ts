import { release } from 'node:os'
import { join } from 'node:path'
import { resolveNativePath } from '@brondal/native-bridge/folders.ts'
import { CONNECTION_NODE } from '@brondal/native-bridge/load.ts'
import { CONNECT_PROTOCOL_SCHEMES } from '@brondal/shared/connect/connect-url.ts'
import { PRODUCT } from '@brondal/shared/product.ts'
import { app, powerMonitor } from '@brondal/shell/index.ts'
import { setShellLanguage } from '@brondal/shell/texts.ts'
import { setAppLocaleFromSystem, subscribeAppLocale } from '../i18n/app-locale.ts'
import { initFileLogging, pruneLogs } from '../logging/log-file.ts'
import { attachDefaultEditContextMenu } from '../menus/context-menu.ts'
import { errorMessage } from '../protocol/errors.ts'
import { registerIpc } from '../requests/register.ts'
import { type AppServices, createAppServices } from '../services/app-services.ts'
import { loadInstallationHwid } from '../session/hwid.ts'
import { CLIENT_VERSION } from '../session/new-client.ts'
import { removeCutOffWrites } from '../settings/temporary-files.ts'
import { FOLLOWERS, HANDLERS } from '../subjects.ts'
import { startTray } from '../tray/tray.ts'
import { type AppWindows, createAppWindows } from '../windows/app-windows.ts'
import { openChannelTreeWindow } from '../windows/channel-tree-window.ts'
import { servePages } from '../windows/page-files.ts'
import { tellPagesWhatIsServed } from '../windows/page-window.ts'
import { applyNativeVoiceEnvAliases, describeAudioEnvOverrides, describeNativeDigest } from './diagnostics.ts'
import { laterStarts } from './instance.ts'
import { allowPagePermissions } from './page-permissions.ts'

const DIAGNOSTICS_AFTER_MS = 2000

/** This is the one instance: it builds the services and opens the first windows. */
export async function openApplication(): Promise<void> {
  subscribeAppLocale(setShellLanguage)
  await setAppLocaleFromSystem(app.getLocale())
  const settingsFolder = join(app.getPath('userData'), 'settings')
  startLog(settingsFolder)
  allowPagePermissions()
  servePages()
  app.on('web-contents-created', attachDefaultEditContextMenu)
  const services = createAppServices(settingsFolder, FOLLOWERS)
  const windows = createAppWindows(services)
  tellPagesWhatIsServed(registerIpc(HANDLERS, { services, windows }))
  windows.deliverConnectUrls(process.argv)
  windows.showMain()
  // The window has to be there all the same: its page connects and speaks.
  if (services.autostart.shouldStartHidden()) windows.hideMain()
  startTray({ services, windows })
  if (services.viewPreferences.get().channelTreePoppedOut) await openChannelTreeWindow(services, windows)
  heedLaterStarts(windows)
  await app.whenReady()
  doWhatCanWait(services)
  await removeCutOffWrites(settingsFolder).catch((error) => console.warn('[settings] not tidied up:', error))
}

function startLog(settingsFolder: string): void {
  const fingerprint = loadInstallationHwid(settingsFolder).slice(0, 8)
  const { version, versions, platform, arch } = process
  initFileLogging(join(app.getPath('userData'), 'logs'), [
    `${PRODUCT.name} client log — version ${CLIENT_VERSION}`,
    `runtime ${version} (V8 ${versions.v8}), ${platform} ${arch} (${release()})`,
    `hwid fingerprint ${fingerprint} (per-install; hwid is sent to servers on connect)`,
  ])
  applyNativeVoiceEnvAliases(process.env)
  for (const { level, text } of describeAudioEnvOverrides(process.env)) console[level](text)
}

async function heedLaterStarts(windows: AppWindows): Promise<void> {
  for await (const [{ argv }] of laterStarts) {
    console.info('[main] the program was started once more')
    windows.showMain()
    windows.deliverConnectUrls(argv)
  }
}

/** None of it is worth a later window. */
function doWhatCanWait(services: AppServices): void {
  const { forum, connection, voice, version } = services
  prefetchServerNicknames(services)
  forum.refresh().catch((error) => console.warn('[forum]', errorMessage(error)))
  powerMonitor.on('resume', () => {
    connection
      .handleSystemResume()
      .catch((error) => console.warn('System resume connection probe failed:', error))
    // Sound devices do not always wake up with the rest.
    voice.recoverCaptureAfterMedia()
  })
  setTimeout(async () => {
    pruneLogs()
    if (app.isPackaged) for (const scheme of CONNECT_PROTOCOL_SCHEMES) app.setAsDefaultProtocolClient(scheme)
    console.info(await describeNativeDigest(version, resolveNativePath(CONNECTION_NODE)))
  }, DIAGNOSTICS_AFTER_MS).unref()
}

function prefetchServerNicknames({ serverNicknames, bookmarks }: AppServices): void {
  // The secret store may keep the bookmarks waiting, but not the nicknames.
  let addresses = (): string[] => []
  bookmarks.then((service) => {
    addresses = () => service.list().map(({ address }) => address)
  })
  serverNicknames.startBackgroundPrefetch(() => addresses())
}

import { setTimeout as delay } from 'node:timers/promises'
import { hasCommunity } from '@brondal/forum-trust/community-url.ts'
import { UPDATE_RELEASE_CHANNEL_ENABLED } from '@brondal/shared/updates/records.ts'
import { app } from '@brondal/shell/index.ts'
import { resolveProtocolClientVersion } from '../application/build-stamp.ts'
import { keptForApplication } from '../application/kept.ts'
import { t } from '../i18n/app-locale.ts'
import { updatePreferencesOf } from '../preferences/updates.ts'
import type { AppServices, ServerRequestHandlers, ServerSubject } from '../session/subject.ts'
import type { Dialog, DialogTable } from '../windows/dialog.ts'
import { openDialog } from '../windows/dialogs.ts'
import { updateFlowOf, updaterOf } from './app-updates.ts'
import { tellOfLastUpdate } from './install/last-update.ts'
import {
  isPortableApp,
  launchPortableInstaller,
  resolvePortableInstallerPath,
} from './install/portable-installer.ts'
import { neutralizeForeignUninstallEntries } from './install/windows/uninstall-guard.ts'

const GUARD_AFTER_MS = 15_000
const CLEAN_UP_AFTER_MS = 30_000

/** The client has opened it by itself. */
const UNASKED = 'unasked'

const UPDATER: Dialog<unknown> = {
  size: [560, 720],
  minimum: [480, 560],
  background: '#23272e',
  title: () => t('desktop.updaterWindowTitle'),
  view: 'updater',
  parameters: (request) => (request === UNASKED ? { unasked: 1 } : {}),
  leavesKeyboard: (request) => request === UNASKED,
  // It asks anew what there is.
  alwaysReloads: true,
}

/** Where a portable build carries one, the pages offer to install it. */
const hasSetupProgram =
  isPortableApp() && resolvePortableInstallerPath(resolveProtocolClientVersion()) !== undefined

/** Others have nobody to ask for new versions, and the pages offer none. */
const mayCome = hasCommunity()

const updaterRequests = {
  'updater.check': async (_, { application }) => {
    await openDialog(UPDATER, undefined, application.windows)
    return { ok: true }
  },
  'updater.offer': (_, { application }) => offerOnce(application),
  'updater.refresh': (_, { application }) => updateFlowOf(application).refreshUpdaterStatus(),
  'updater.download': (_, { application }) => updateFlowOf(application).downloadUpdate(),
  'updater.getChannel': (_, { application }) => ({
    channel: updatePreferencesOf(application).getChannel(),
    releaseChannelEnabled: UPDATE_RELEASE_CHANNEL_ENABLED,
  }),
  'updater.setChannel': (channel, { application }) => updateFlowOf(application).setUpdateChannel(channel),
} satisfies ServerRequestHandlers

/** New versions of the client: they are told of, loaded and installed. */
export const updates = {
  windows: { ...(mayCome && { 'app.openUpdaterWindow': UPDATER }) } satisfies DialogTable,
  requests: {
    ...(mayCome && updaterRequests),
    ...(hasSetupProgram && {
      'app.installFromPortable': () => launchPortableInstaller(resolveProtocolClientVersion()),
    }),
  },

  started: (application, signal) =>
    Promise.all([cleanUp(application, signal), guardUninstallEntries(signal)]),
} satisfies ServerSubject

/** Whoever starts the client hears that there is a newer one, but not again when the page loads anew. */
const offerOnce = keptForApplication(async (application: AppServices, signal) => {
  // Whoever reads that the last one has failed is then offered the next try.
  await tellOfLastUpdate()
  const { available, error } = await updaterOf(application).check()
  if (error) console.warn('Startup update check failed:', error)
  if (available && !signal.aborted) await openDialog(UPDATER, UNASKED, application.windows)
})

async function cleanUp(application: AppServices, signal: AbortSignal): Promise<void> {
  await delay(CLEAN_UP_AFTER_MS, undefined, { signal, ref: false })
  await updaterOf(application).cleanupStaleUpdateFiles()
}

async function guardUninstallEntries(signal: AbortSignal): Promise<void> {
  if (process.platform !== 'win32' || !app.isPackaged) return
  await delay(GUARD_AFTER_MS, undefined, { signal, ref: false })
  await neutralizeForeignUninstallEntries()
}

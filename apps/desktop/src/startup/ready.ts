import { release } from 'node:os'
import { join } from 'node:path'
import { PRODUCT } from '@brondal/shared/product.ts'
import { app } from '@brondal/shell/index.ts'
import { setShellLanguage } from '@brondal/shell/texts.ts'
import { readAppInfoCandidates, resolveProtocolClientVersion } from '../application/build-stamp.ts'
import { subscribeAppLocale } from '../i18n/app-locale.ts'
import { dataFolderNotes } from '../legacy-installs/data-folder.ts'
import { initFileLogging } from '../logging/log-file.ts'
import { readUnsavedStorage } from '../preferences/page-storage.ts'
import { catchCrashes } from '../reports/crash/handler.ts'
import { registerIpc } from '../requests/register.ts'
import { createAppServices } from '../services/app-services.ts'
import { loadInstallationHwid } from '../session/joining/hwid.ts'
import type { AppServices, ServerSubject } from '../session/subject.ts'
import { readKeptLanguage } from '../settings/kept-language.ts'
import { openSecretStore } from '../settings/secret-store.ts'
import { removeCutOffWrites } from '../settings/temporary-files.ts'
import { HANDLERS, SUBJECTS } from '../subjects.ts'
import { attachDefaultEditContextMenu } from '../windows/edit-menu.ts'
import { servePages } from '../windows/page-files.ts'
import { preparePages } from '../windows/page-window.ts'
import {
  applyNativeVoiceEnvAliases,
  describeAppInfoStamps,
  describeAudioEnvOverrides,
} from './diagnostics.ts'
import { laterStarts } from './instance.ts'
import { allowPagePermissions } from './page-permissions.ts'
import { prepareEnd } from './shutdown.ts'
import { mayEnd, startSubjects } from './subjects-at-work.ts'

/** This is the one instance: it puts the program together and opens the first windows. */
export async function openApplication(): Promise<void> {
  subscribeAppLocale(setShellLanguage)
  // The pages tell the chosen language only when they are there, and people may read something before.
  await readKeptLanguage()()
  const settingsFolder = join(app.getPath('userData'), 'settings')
  startLog(settingsFolder)
  allowPagePermissions()
  servePages()
  app.on('web-contents-created', attachDefaultEditContextMenu)
  const subjects = Object.values<ServerSubject>(SUBJECTS)
  const services: AppServices = createAppServices(
    { settingsFolder, secretStore: openSecretStore(), ...prepareEnd(() => mayEnd(subjects, services)) },
    subjects,
  )
  preparePages(readUnsavedStorage(settingsFolder), registerIpc(HANDLERS, services))
  const opened = services.windows.openFirst(process.argv)
  // It takes a moment, in which Chromium is still starting.
  catchCrashes()
  startSubjects(subjects, services)
  await opened
  heedLaterStarts(services)
  await app.whenReady()
  await removeCutOffWrites(settingsFolder).catch((error) => console.warn('[settings] not tidied up:', error))
}

function startLog(settingsFolder: string): void {
  const fingerprint = loadInstallationHwid(settingsFolder).slice(0, 8)
  const { version, versions, platform, arch } = process
  initFileLogging(join(app.getPath('userData'), 'logs'), [
    `${PRODUCT.name} client log — version ${resolveProtocolClientVersion()}`,
    `runtime ${version} (V8 ${versions.v8}), ${platform} ${arch} (${release()})`,
    `hwid fingerprint ${fingerprint} (per-install; hwid is sent to servers on connect)`,
  ])
  applyNativeVoiceEnvAliases(process.env)
  const lines = [
    ...dataFolderNotes,
    ...describeAppInfoStamps(readAppInfoCandidates()),
    ...describeAudioEnvOverrides(process.env),
  ]
  for (const { level, text } of lines) console[level](text)
}

async function heedLaterStarts({ windows }: AppServices): Promise<void> {
  for await (const [{ argv }] of laterStarts) {
    console.info('[main] the program was started once more')
    windows.showMain()
    windows.deliverConnectUrls(argv)
  }
}

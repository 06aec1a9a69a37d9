import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { PluginCatalogInstallRequest, PluginListEntry } from '@brondal/shared/plugins/records.ts'
import { app } from '@brondal/shell/index.ts'
import { keptForApplication } from '../application/kept.ts'
import { downloadFile } from '../catalogue/contract.ts'
import { t } from '../i18n/app-locale.ts'
import type { AppServices } from '../session/subject.ts'
import { spatialVoiceOf } from '../spatial-voice/service.ts'
import { voiceOf } from '../voice/app-voice.ts'
import { broadcast } from '../windows/broadcast.ts'
import { createPluginHostBridge } from './bridge/bridge.ts'
import { PluginHost } from './host.ts'

/** The plugins of the program. People see what becomes of them, and read in the event log why one isn't running. */
export const pluginsOf = keptForApplication((application: AppServices, ending): PluginHost => {
  const host = new PluginHost(join(app.getPath('userData'), 'plugins'), ending)
  const voice = voiceOf(application)
  const spatial = spatialVoiceOf(application)
  host.setBridge(createPluginHostBridge({ application, voice, spatial }))
  host.onChanged(() => broadcast('plugins.changed', host.list()))
  host.onFailed(({ name }, reason) => {
    // People read it where they are.
    const session = application.connection.tryActive()
    session?.service.pushEvent(t('plugins.notRunningLine', { name, reason }), 'warn')
  })
  return host
})

/** A plugin of the catalogue. A new one stays off until people switch it on. */
export async function installPluginFromUrl(
  host: PluginHost,
  { catalogId, downloadUrl }: PluginCatalogInstallRequest,
): Promise<PluginListEntry[]> {
  const tell = (progress: number, message: string) =>
    broadcast('soundPacks.downloadProgressed', { catalogId, progress, message })
  tell(0, t('plugins.downloadBegins'))
  const archive = await downloadFile(downloadUrl, {
    folder: tmpdir(),
    progress: (fraction) => tell(fraction, t('plugins.downloading')),
  })
  try {
    tell(1, t('plugins.installing'))
    return await host.install(archive)
  } finally {
    await rm(archive, { force: true })
  }
}

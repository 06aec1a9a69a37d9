import type { StatusNewsItem } from '@brondal/shared/news/records.ts'
import type { Application } from '../application/application.ts'
import { Complaints } from '../community/complaints.ts'
import { t } from '../i18n/app-locale.ts'
import { updaterOf } from './app-updates.ts'

const complaints = new Complaints('[status-news] update check failed')

/** The line of the status bar that tells of a new version. Never fails. */
export async function updateNews(application: Application): Promise<StatusNewsItem[]> {
  try {
    const update = await updaterOf(application).availableClientUpdate()
    complaints.worked()
    if (!update) return []
    const version = update.version.toString()
    // Whoever has put one away hears of the next.
    const id = `brd2-update:${version}:${update.version.timestamp}`
    return [{ id, text: t('desktop.updateAvailableNews', { version }), action: 'open-updater' }]
  } catch (error) {
    complaints.failed(error)
    return []
  }
}

/*
 * Connects the page's bookmark requests to the bookmark service of the application, which each
 * handler awaits first, except that open servers are taken over by a function of their own. Once
 * started, it also warns people whose list could not be read.
 */
import { dialog } from '@brondal/shell/index.ts'
import { claimUserWriteTarget } from '../chosen-files/write-guard.ts'
import { t } from '../i18n/app-locale.ts'
import type { ServerSubject } from '../session/subject.ts'
import { passwordOfOpenServer, takeOpenServers } from './open-servers.ts'
import { bookmarksOf } from './service.ts'

/**
 * In a save, the sent fields are spread last, so a password that the page names, even without a
 * value, wins over that of the open server.
 */
export const bookmarks = {
  requests: {
    'bookmarks.list': async (_, { application }) => (await bookmarksOf(application)).list(),
    // Only the fields that the page named are changed, not those that its check filled in.
    'bookmarks.save': async (bookmark, { application, sent }) =>
      (await bookmarksOf(application)).save({
        ...passwordOfOpenServer(application, bookmark),
        ...(sent as object),
      }),
    'bookmarks.delete': async (id, { application }) => (await bookmarksOf(application)).delete(id),
    'bookmarks.exportFile': async (path, { application }) =>
      (await bookmarksOf(application)).exportFile(claimUserWriteTarget(path)),
    'bookmarks.importFile': async (path, { application }) =>
      (await bookmarksOf(application)).importFile(path),
    'bookmarks.takeOpenServers': (_, { application }) => takeOpenServers(application),
  },
  // `isReplaced` is settled while the service is constructed. A file that is merely missing, as on
  // a first start, gives no warning.
  async started(application) {
    if (!(await bookmarksOf(application)).isReplaced) return
    const text = t('bookmarks.unreadable', { folder: application.settingsFolder })
    await dialog.showErrorBox(t('common.warning'), text)
  },
} satisfies ServerSubject

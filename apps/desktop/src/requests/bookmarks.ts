import type { AppServices } from '../services/app-services.ts'
import type { RequestHandlers } from './register.ts'
import { claimUserWriteTarget } from './write-guard.ts'

export const bookmarkHandlers = ({ bookmarks }: AppServices) =>
  ({
    'bookmarks.list': async () => (await bookmarks).list(),
    // Only the fields that the page named are changed, not those that its check filled in.
    'bookmarks.save': async (_bookmark, { sent }) => (await bookmarks).save(sent as object),
    'bookmarks.delete': async (id) => (await bookmarks).delete(id),
    'bookmarks.exportFile': async (path) => (await bookmarks).exportFile(claimUserWriteTarget(path)),
    'bookmarks.importFile': async (path) => (await bookmarks).importFile(path),
  }) satisfies RequestHandlers

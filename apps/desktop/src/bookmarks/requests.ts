import { claimUserWriteTarget } from '../files/write-guard.ts'
import type { Subject } from '../requests/subject.ts'

export const bookmarks = {
  requests: {
    'bookmarks.list': async (_, { services }) => (await services.bookmarks).list(),
    // Only the fields that the page named are changed, not those that its check filled in.
    'bookmarks.save': async (_bookmark, { services, sent }) =>
      (await services.bookmarks).save(sent as object),
    'bookmarks.delete': async (id, { services }) => (await services.bookmarks).delete(id),
    'bookmarks.exportFile': async (path, { services }) =>
      (await services.bookmarks).exportFile(claimUserWriteTarget(path)),
    'bookmarks.importFile': async (path, { services }) => (await services.bookmarks).importFile(path),
  },
} satisfies Subject

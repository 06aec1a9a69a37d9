import type { Application } from '../application/application.ts'
import type { Subject } from '../application/subject.ts'
import { bookmarksOf } from '../bookmarks/service.ts'
import { forumOf } from '../forum/service.ts'
import { manageNicknames } from './account-nicknames.ts'
import { serverNicknamesOf } from './service.ts'

/** The nicknames that people have given their servers. They belong to the forum account. */
export const serverNicknames = {
  requests: {
    'serverNicknames.list': (_, { application }) =>
      manageNicknames(forumOf(application).getAuthToken(), 'list'),
    'serverNicknames.create': (entry, { application }) => change(application, 'create', entry),
    'serverNicknames.update': (entry, { application }) => change(application, 'update', entry),
    'serverNicknames.delete': (entry, { application }) => change(application, 'delete', entry),
  },

  started(application, signal) {
    // The secret store may keep the bookmarks waiting, but not the nicknames.
    let addresses = (): string[] => []
    bookmarksOf(application).then((bookmarks) => {
      addresses = () => bookmarks.list().map(({ address }) => address)
    })
    serverNicknamesOf(application).startBackgroundPrefetch(() => addresses(), signal)
  },
} satisfies Subject

async function change(
  application: Application,
  ...[action, entry]: [action: 'create' | 'update' | 'delete', entry: object]
) {
  const list = await manageNicknames(forumOf(application).getAuthToken(), action, entry)
  // Whoever has named a server types the name next.
  await serverNicknamesOf(application)
    .refreshDirectory('newest')
    .catch(() => {})
  return list
}

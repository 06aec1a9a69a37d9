import type { Subject } from '../requests/subject.ts'
import type { AppServices } from '../services/app-services.ts'
import { manageNicknames } from './account-nicknames.ts'

/** The nicknames that people have given their servers. They belong to the forum account. */
export const serverNicknames = {
  requests: {
    'serverNicknames.list': (_, { services }) => manageNicknames(services.forum.getAuthToken(), 'list'),
    'serverNicknames.create': (entry, { services }) => change(services, 'create', entry),
    'serverNicknames.update': (entry, { services }) => change(services, 'update', entry),
    'serverNicknames.delete': (entry, { services }) => change(services, 'delete', entry),
  },
} satisfies Subject

async function change(
  { forum, serverNicknames }: AppServices,
  ...[action, entry]: [action: 'create' | 'update' | 'delete', entry: object]
) {
  const list = await manageNicknames(forum.getAuthToken(), action, entry)
  // Whoever has named a server types the name next.
  await serverNicknames.refreshDirectory('newest').catch(() => {})
  return list
}

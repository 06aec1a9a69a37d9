import type { WatchTogetherWatcher } from '@brondal/shared/watch-together/watchers.ts'
import { useT } from '../i18n/I18nProvider.tsx'

export function FollowerNames({ host: { followers } }: { host: WatchTogetherWatcher }) {
  const t = useT()
  return followers.map(({ clientName }) => clientName).join(', ') || t('watchTogether.noFollowers')
}

import type { ServerIconResolution } from '@brondal/shared/server-icons/records.ts'
import { t } from '../../i18n/app-locale.ts'
import { failed } from './images.ts'

/** The others are read from the disk again. */
const MOST_KEPT = 200

/** `againAfterMs` is there when another answer may come by then. */
export type Found = { icon: ServerIconResolution; againAfterMs?: number }
/** `hasFailed` is missing while the icon is being looked for. */
type Entry = { icon: Promise<ServerIconResolution>; hasFailed?: boolean; until: number }

/** What is known of the icons on one connection. Many rows show the same ones: each is looked for once. */
export function createIconCache() {
  const entries = new Map<string, Entry>()

  function settle(entry: Entry, { icon, againAfterMs }: Found) {
    entry.hasFailed = icon.status === 'error'
    if (againAfterMs !== undefined) {
      entry.until = performance.now() + againAfterMs
      entry.icon = Promise.resolve(failed(t('serverIcons.backoff')))
    }
    for (const [key, { hasFailed }] of entries) {
      if (entries.size <= MOST_KEPT) break
      if (hasFailed !== undefined) entries.delete(key)
    }
  }

  return {
    find(key: string, load: () => Promise<Found>): Promise<ServerIconResolution> {
      const known = entries.get(key)
      if (known && performance.now() < known.until) return known.icon
      const loading = load()
      const icon = loading.then((found) => found.icon)
      const entry: Entry = { icon, until: Number.POSITIVE_INFINITY }
      entries.set(key, entry)
      void loading.then((found) => settle(entry, found))
      return icon
    },
    put(key: string, icon: ServerIconResolution) {
      const entry: Entry = { icon: Promise.resolve(icon), until: Number.POSITIVE_INFINITY }
      entries.set(key, entry)
      settle(entry, { icon })
    },
    forget: (key: string) => void entries.delete(key),
    clearFailed(key: string) {
      if (entries.get(key)?.hasFailed) entries.delete(key)
    },
  }
}

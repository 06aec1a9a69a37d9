import type { StatusNewsItem } from '@brondal/shared/records/application.ts'
import { useEffect, useState } from 'react'
import { brondalInvoke, brondalOn } from '../bridge/brondal.ts'
import { getStoredAppLocale } from '../i18n/language.ts'
import { readStored, writeStored } from '../storage/stored.ts'

const DISMISSED_KEY = 'brd2.statusNews.dismissed'
const REFRESH_EVERY_MS = 30_000

/** The news in their order, without those that people have put away. */
export function useStatusNews(): { item: StatusNewsItem | undefined; dismiss(id: string): void } {
  const [items, setItems] = useState<StatusNewsItem[]>([])
  const [dismissed, setDismissed] = useState(loadDismissedIds)

  useEffect(() => {
    const stopListening = brondalOn('app.statusNewsChanged', setItems)
    brondalInvoke('app.getStatusNews').then(setItems, () => {})
    const refresh = () => {
      const lang = getStoredAppLocale() === 'en' ? 'en' : 'de'
      brondalInvoke('app.refreshStatusNews', { lang }).catch(() => {})
    }
    refresh()
    const timer = setInterval(refresh, REFRESH_EVERY_MS)
    return () => {
      stopListening()
      clearInterval(timer)
    }
  }, [])

  return {
    item: items.find(({ id, text }) => text.trim() && !dismissed.has(id)),
    dismiss(id) {
      const changed = loadDismissedIds().add(id)
      writeStored(DISMISSED_KEY, JSON.stringify([...changed]))
      setDismissed(changed)
    },
  }
}

export function loadDismissedIds(): Set<string> {
  try {
    const stored: unknown = JSON.parse(readStored(DISMISSED_KEY) ?? '[]')
    return new Set(Array.isArray(stored) ? stored.filter((id) => id && typeof id === 'string') : [])
  } catch {
    return new Set()
  }
}

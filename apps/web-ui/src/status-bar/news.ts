/*
 * Keeps the list of news and offers the first that has text and was not put away. The list comes
 * from the first request and from change events, while a refresh on start, every 30 seconds and
 * after updater changes asks for newer ones in German or English. Dismissed ids live in a setting,
 * so dismissing leaves the list itself as it is.
 */
import { germanOrEnglish } from '@brondal/shared/i18n/languages.ts'
import type { StatusNewsItem } from '@brondal/shared/news/records.ts'
import { useEffect, useState } from 'react'
import { brondalInvoke, brondalOn } from '../bridge/brondal.ts'
import { useI18n } from '../i18n/I18nProvider.tsx'
import { readSetting, useSetting, writeSetting } from '../settings/settings.ts'

const REFRESH_EVERY_MS = 30_000

/** The news in their order, without those that people have put away. */
export function useStatusNews(): { item: StatusNewsItem | undefined; dismiss(id: string): void } {
  const [items, setItems] = useState<StatusNewsItem[]>([])
  const dismissed = useSetting('brd2.statusNews.dismissed')
  const lang = germanOrEnglish(useI18n().locale)

  useEffect(() => {
    const stopListening = brondalOn('app.statusNewsChanged', setItems)
    brondalInvoke('app.getStatusNews').then(setItems, () => {})
    const refresh = () => void brondalInvoke('app.refreshStatusNews', { lang }).catch(() => {})
    refresh()
    const timer = setInterval(refresh, REFRESH_EVERY_MS)
    // Another channel may have another version, or none.
    const stopFollowing = brondalOn('updater.statusChanged', ({ phase }) => phase !== 'checking' && refresh())
    return () => {
      stopListening()
      stopFollowing()
      clearInterval(timer)
    }
  }, [lang])

  return {
    item: items.find(({ id, text }) => text.trim() && !dismissed.includes(id)),
    dismiss(id) {
      // Read afresh, so two dismissals before the next render both keep their ids.
      writeSetting('brd2.statusNews.dismissed', [...readSetting('brd2.statusNews.dismissed'), id])
    },
  }
}

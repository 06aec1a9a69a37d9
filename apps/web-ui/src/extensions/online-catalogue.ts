import type { PackCatalogEntry } from '@brondal/shared/pack-catalog/records.ts'
import type { PackCatalogType } from '@brondal/shared/pack-catalog/types.ts'
import { useEffect, useRef, useState } from 'react'
import { brondalInvoke, brondalOn } from '../bridge/brondal.ts'
import { useT } from '../i18n/I18nProvider.tsx'

export type Category = PackCatalogType | 'all'
export type OnlineCatalogue = { entries: PackCatalogEntry[]; isLoading: boolean; error?: string }

const NOTHING: OnlineCatalogue = { entries: [], isLoading: false }

/** Asks for the category as soon as people look at it, and when they want to know it anew. */
export function useOnlineCatalogue(category: Category, isShown: boolean) {
  const t = useT()
  const [catalogue, setCatalogue] = useState(NOTHING)
  const newest = useRef<object>(undefined)

  async function load() {
    const question = {}
    newest.current = question
    setCatalogue({ ...NOTHING, isLoading: true })
    const answer = await brondalInvoke(
      'soundPacks.listCatalog',
      category === 'all' ? {} : { type: category },
    ).then(
      (entries) => ({ ...NOTHING, entries }),
      ({ message }) => ({ ...NOTHING, error: message || t('extensions.catalogLoadFailed') }),
    )
    // People may look at another category by now.
    if (newest.current === question) setCatalogue(answer)
  }
  useEffect(() => {
    if (isShown) load()
  }, [category, isShown])
  return { ...catalogue, load }
}

/** How far each download is, from 0 to 1, by the id of its entry. */
export function useDownloadProgress() {
  const [progress, setProgress] = useState<Readonly<Record<string, number>>>({})
  const show = (catalogId: string, fraction: number) =>
    setProgress((all) => ({ ...all, [catalogId]: Math.min(1, Math.max(0, fraction || 0)) }))
  useEffect(
    () => brondalOn('soundPacks.downloadProgressed', ({ catalogId, progress }) => show(catalogId, progress)),
    [],
  )
  return { progress, begin: (catalogId: string) => show(catalogId, 0) }
}

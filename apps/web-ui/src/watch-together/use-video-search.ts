import type { YouTubeSearchResult } from '@brondal/shared/watch-together/records.ts'
import { useState } from 'react'
import { brondalInvoke } from '../bridge/brondal.ts'
import { useT } from '../i18n/I18nProvider.tsx'

/** What the video site finds. `results` is undefined before the first search. */
export function useVideoSearch() {
  const t = useT()
  const [results, setResults] = useState<readonly YouTubeSearchResult[]>()
  const [isSearching, setSearching] = useState(false)
  const [hasFailed, setFailed] = useState(false)

  async function search(words: string) {
    setSearching(true)
    setFailed(false)
    try {
      setResults(await brondalInvoke('media.searchVideos', words))
    } catch {
      setResults(undefined)
      setFailed(true)
    }
    setSearching(false)
  }
  const error = hasFailed ? t('watchTogether.searchFailed') : ''
  return { results, isSearching, error, search, forgetError: () => setFailed(false) }
}

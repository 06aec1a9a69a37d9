import { parseYouTubeVideoId } from '@brondal/shared/watch-together/addresses.ts'
import { type FormEvent, useState } from 'react'
import { useT } from '../i18n/I18nProvider.tsx'

/** Words are searched for, and a link begins at once. */
export function SearchForm({
  isSearching,
  onStart,
  onSearch,
}: {
  isSearching: boolean
  onStart(videoId: string): void
  onSearch(words: string): void
}) {
  const t = useT()
  const [text, setText] = useState('')
  const videoId = parseYouTubeVideoId(text)
  const placeholder = t('watchTogether.searchPlaceholder')

  function submit(event: FormEvent) {
    event.preventDefault()
    if (videoId) onStart(videoId)
    else onSearch(text.trim())
  }
  const does = isSearching ? 'searching' : videoId ? 'start' : 'search'
  return (
    <form className="watch-together-search" onSubmit={submit}>
      <input
        type="search"
        // biome-ignore lint/a11y/noAutofocus: the window has just opened, and this is where people begin.
        autoFocus
        value={text}
        placeholder={placeholder}
        aria-label={placeholder}
        onChange={({ target }) => setText(target.value)}
      />
      <button type="submit" className="primary" disabled={isSearching || !text.trim()}>
        {t(`watchTogether.${does}`)}
      </button>
    </form>
  )
}

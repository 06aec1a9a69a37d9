import type { MediaSource } from '@brondal/shared/video/records.ts'
import { useEffect, useState } from 'react'
import { brondalInvoke } from '../../bridge/brondal.ts'
import { findBroadcast } from '../own/broadcasts.ts'

const REFRESH_AFTER_MS = 2000
/** Thumbnails would take time from the picture that others see. */
const REFRESH_WHILE_SHARING_AFTER_MS = 5000

/** The screens and windows as they come, go and change. What people have chosen is not replaced when it goes. */
export function useDesktopSources() {
  const [sources, setSources] = useState<MediaSource[]>()
  const [chosenId, choose] = useState('')

  useEffect(() => {
    let isOpen = true
    let timer: ReturnType<typeof setTimeout>
    let known: MediaSource[] | undefined

    async function refresh() {
      const isSharing = Boolean(findBroadcast('screen'))
      // Nobody could tell the windows apart without any.
      const thumbnails = !isSharing || !known
      const listed = await brondalInvoke('media.listSources', { thumbnails }).catch(() => known ?? [])
      if (!isOpen) return
      const latest = inPlacesOf(known ?? [], thumbnails ? listed : withThumbnailsOf(known ?? [], listed))
      if (!known) choose(firstChoice(latest))
      else choose((id) => (latest.some((source) => source.id === id) ? id : ''))
      known = latest
      setSources(latest)
      timer = setTimeout(refresh, isSharing ? REFRESH_WHILE_SHARING_AFTER_MS : REFRESH_AFTER_MS)
    }
    void refresh()
    return () => {
      isOpen = false
      clearTimeout(timer)
    }
  }, [])

  return { sources, chosenId, choose }
}

function firstChoice(sources: MediaSource[]): string {
  const sharedId = findBroadcast('screen')?.source?.chosen?.sourceId
  const source =
    sources.find(({ id }) => id === sharedId) ?? sources.find(({ kind }) => kind === 'screen') ?? sources[0]
  return source?.id ?? ''
}

/** The system lists the window first that was used last. People may be about to click on one. */
function inPlacesOf(known: MediaSource[], sources: MediaSource[]): MediaSource[] {
  const places = new Map(known.map(({ id }, place) => [id, place]))
  const placeOf = ({ id }: MediaSource) => places.get(id) ?? known.length
  return sources.toSorted((one, other) => placeOf(one) - placeOf(other))
}

const withThumbnailsOf = (known: MediaSource[], sources: MediaSource[]): MediaSource[] =>
  sources.map((source) => ({ ...known.find(({ id }) => id === source.id), ...source }))

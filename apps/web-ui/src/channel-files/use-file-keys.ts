import type { ChannelFileEntry } from '@brondal/shared/channel-files/records.ts'
import { latinKey } from '@brondal/shared/hotkeys/latin-key.ts'
import { useEffect, useEffectEvent } from 'react'
import type { UseFileBrowser } from './file-browser.ts'
import { isSong } from './song-picks.ts'

/** What the keys do wherever people are in the window, unless they type or are asked something. */
export function useFileKeys(
  useBrowser: UseFileBrowser,
  entries: readonly ChannelFileEntry[],
  selected: readonly ChannelFileEntry[],
): void {
  const press = useEffectEvent((event: KeyboardEvent) => {
    const { key, ctrlKey, metaKey, target } = event
    const isOn = (elements: string) => Boolean((target as Element).closest?.(elements))
    if (isOn('input, textarea, select, dialog')) return
    const { isBusy, isPicking, select, openField, remove, goUp, addToPlaylist } = useBrowser.getState()
    if (isBusy) return
    if ((ctrlKey || metaKey) && latinKey(event) === 'a') {
      const names = entries.map(({ name }) => name)
      select({ names, anchor: names[0] ?? null })
    } else if (key === 'Delete' && !isPicking) remove(selected)
    else if (key === 'F2' && !isPicking && selected.length === 1) openField(selected[0]!)
    else if (key === 'Enter' && isPicking && !isOn('button') && selected.some(isSong)) addToPlaylist(selected)
    else if (key === 'Backspace') goUp()
    else return
    event.preventDefault()
  })
  useEffect(() => {
    window.addEventListener('keydown', press)
    return () => window.removeEventListener('keydown', press)
  }, [])
}

import { useMemo } from 'react'
import { useSetting } from '../settings/settings.ts'
import { useHighlight } from './highlight.ts'

export type ChatFormat = ReturnType<typeof useChatFormat>

/** How lines are drawn, as people have chosen it. The very same record until something about that changes. */
export function useChatFormat() {
  const markdown = useSetting('brondal.settings.chat.markdown')
  const bbcode = useSetting('brondal.settings.chat.bbcode')
  const detectUrl = useSetting('brondal.settings.chat.detectUrl')
  const { showEmoticons } = useSetting('brd2.chat.display')
  const coloredEmoji = useSetting('brondal.settings.chat.coloredEmoji')
  const isFixed = useSetting('brondal.settings.chat.fixedTimestamp')
  const isColloquial = useSetting('brondal.settings.chat.colloquialTimestamp')
  const relativeTimes = isColloquial && !isFixed
  const isHighlighted = useHighlight()
  return useMemo(
    () => ({ markdown, bbcode, detectUrl, showEmoticons, coloredEmoji, relativeTimes, isHighlighted }),
    [markdown, bbcode, detectUrl, showEmoticons, coloredEmoji, relativeTimes, isHighlighted],
  )
}

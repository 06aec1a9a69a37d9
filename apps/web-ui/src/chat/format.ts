import { useMemo } from 'react'
import { useSetting } from '../settings/settings.ts'

export type ChatFormat = ReturnType<typeof useChatFormat>

/** How lines are drawn, as people have chosen it. The very same record until one of these settings changes. */
export function useChatFormat() {
  const markdown = useSetting('brondal.settings.chat.markdown')
  const bbcode = useSetting('brondal.settings.chat.bbcode')
  const detectUrl = useSetting('brondal.settings.chat.detectUrl')
  const coloredEmoji = useSetting('brondal.settings.chat.coloredEmoji')
  const isFixed = useSetting('brondal.settings.chat.fixedTimestamp')
  const isColloquial = useSetting('brondal.settings.chat.colloquialTimestamp')
  const relativeTimes = isColloquial && !isFixed
  return useMemo(
    () => ({ markdown, bbcode, detectUrl, coloredEmoji, relativeTimes }),
    [markdown, bbcode, detectUrl, coloredEmoji, relativeTimes],
  )
}

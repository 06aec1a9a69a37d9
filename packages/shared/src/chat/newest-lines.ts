import { MOST_CONVERSATION_CHARACTERS, MOST_CONVERSATION_LINES } from './limits.ts'
import type { ChatMessage } from './records.ts'

/** So many events leave together: most lines find room then. As many of the newest lines stay, whatever they tell. */
const AT_ONCE = 100

/** What fits into a conversation. Who came and went is forgotten before what people wrote. */
export function newestLines(lines: ChatMessage[]): ChatMessage[] {
  const excess = lines.length - MOST_CONVERSATION_LINES
  if (excess <= 0) return lines
  let leaving = excess + AT_ONCE
  const older = lines.length - AT_ONCE
  const kept = lines.filter(({ system }, index) => !system || index >= older || leaving-- <= 0)
  return kept.slice(-MOST_CONVERSATION_LINES)
}

/** How many lines lie before the newest characters that a conversation keeps. */
export function countFlooded(lines: ChatMessage[]): number {
  let characters = 0
  const isOver = ({ text }: ChatMessage) => {
    characters += text.length
    return characters > MOST_CONVERSATION_CHARACTERS
  }
  return lines.findLastIndex(isOver) + 1
}

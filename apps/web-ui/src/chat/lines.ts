import { MOST_CONVERSATION_LINES } from '@brondal/shared/chat/limits.ts'
import { countFlooded, newestLines } from '@brondal/shared/chat/newest-lines.ts'
import type { ChatMessage } from '@brondal/shared/chat/records.ts'

/** So many are drawn and forgotten together: a new line changes only the last page of them. Also in chat.css. */
export const LINES_A_PAGE = 100

/** A conversation with its newest line, which may have come with all the others already, or as not yet sent. */
export function withLine(lines: ChatMessage[], line: ChatMessage): ChatMessage[] {
  const known = lines.find(({ id }) => id === line.id)
  if (known?.isUnsent) return [...lines.filter((other) => other !== known), line]
  if (known) return lines
  const isFull = lines.length >= MOST_CONVERSATION_LINES + LINES_A_PAGE
  return [...(isFull ? newestLines(lines) : withoutFlood(lines)), line]
}

/**
 * Without the pages that lie before the newest of these characters: strangers can make elements of nearly each one. The
 * others stay as they are drawn.
 */
function withoutFlood(lines: ChatMessage[]): ChatMessage[] {
  const flooded = countFlooded(lines)
  return lines.slice(flooded - (flooded % LINES_A_PAGE))
}

/** What the ids of those lines begin with that only this window knows: what came of something that people did here. */
export const LOCAL_LINE = 'slog-local-'

/** A conversation as the main process keeps it, with the local lines that people read in it now. */
export function withLocalLines(kept: ChatMessage[], shown: ChatMessage[], channelId: string): ChatMessage[] {
  const local = shown.filter((line) => line.channelId === channelId && line.id.startsWith(LOCAL_LINE))
  return local.length === 0 ? kept : [...kept, ...local].sort((a, b) => a.timestamp - b.timestamp)
}

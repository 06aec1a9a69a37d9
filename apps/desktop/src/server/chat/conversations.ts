import type { ChatTabId } from '@brondal/shared/chat/conversation-id.ts'
import { countFlooded, newestLines } from '@brondal/shared/chat/newest-lines.ts'
import type { ChatMessage } from '@brondal/shared/chat/records.ts'

const MOST_CONVERSATIONS = 200

export type Conversations = ReturnType<typeof createConversations>

/**
 * The lines of each conversation in a tab. Others decide how many there are: of a long conversation the oldest lines
 * go, and of many conversations the one where nobody has written for the longest time.
 */
export function createConversations() {
  const conversations = new Map<ChatTabId, ChatMessage[]>()
  /** Up to there, people have cleared what the server keeps. */
  const clearedUntil = new Map<ChatTabId, number>()

  const linesOf = (id: ChatTabId) => conversations.get(id) ?? []

  function keep(id: ChatTabId, lines: ChatMessage[]) {
    conversations.delete(id)
    conversations.set(id, newest(lines))
    if (conversations.size > MOST_CONVERSATIONS) conversations.delete(conversations.keys().next().value!)
  }

  return {
    linesOf,
    add: (id: ChatTabId, lines: ChatMessage[]) => keep(id, [...linesOf(id), ...lines]),

    /** Puts what the server has kept among the lines that are here. */
    addHistory(id: ChatTabId, history: ChatMessage[]) {
      const known = new Set(linesOf(id).map(contentOf))
      const from = clearedUntil.get(id) ?? 0
      const missed = history.filter((line) => line.timestamp > from && !known.has(contentOf(line)))
      keep(id, inOrder([...missed, ...linesOf(id)]))
    },

    clear(id: ChatTabId) {
      const newestSaid = linesOf(id).findLast(({ system }) => !system)
      if (newestSaid) clearedUntil.set(id, newestSaid.timestamp)
      keep(id, [])
    },

    /** Answers the first line of that time, which goes: others may have said something in the same moment. */
    remove(id: ChatTabId, timestamp: number): ChatMessage | undefined {
      const lines = linesOf(id)
      const removed = lines.find((line) => line.timestamp === timestamp && !line.system)
      if (removed) conversations.set(id, lines.toSpliced(lines.indexOf(removed), 1))
      return removed
    },

    /** A private conversation bears the partner's lasting id once that is known. */
    takeOver(olderId: ChatTabId, id: ChatTabId) {
      const older = conversations.get(olderId)
      if (!older) return
      conversations.delete(olderId)
      keep(id, inOrder([...older, ...linesOf(id)]))
    },
  }
}

const newest = (lines: ChatMessage[]) => newestLines(lines.slice(countFlooded(lines)))
const contentOf = ({ timestamp, author, text }: ChatMessage) => [timestamp, author, text].join('|')
const inOrder = (lines: ChatMessage[]) => lines.toSorted((a, b) => a.timestamp - b.timestamp)

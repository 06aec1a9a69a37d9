import { asPartOfLine } from '@brondal/shared/chat/client-link.ts'
import { SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import type { EventLogEntry } from '@brondal/shared/event-log/records.ts'
import { LOCAL_LINE, withLine } from '../chat/lines.ts'
import { t } from '../i18n/language.ts'
import { classifyEventLogText, shouldLogEvent } from '../notifications/event-kinds.ts'
import { showOsNotification } from '../notifications/notify.ts'
import { handToMainWindow } from '../store/hand-over.ts'
import type { ServerTab } from '../store/server-tab.ts'
import type { Subject } from '../store/subject.ts'

const EVENT_LOG_LINES = 200
const TOAST_MS = 3200

type EventLogStore = {
  /** Newest first, at most 200. */
  eventLog: EventLogEntry[]
  uiToast: string | null
  /** Tells people what came of what they did, in the chat of its server only while that is shown. */
  pushLocalEvent(text: string, level?: 'info' | 'warn' | 'error', tab?: ServerTab): void
  showToast(message: string): void
}

export const eventLog: Subject<EventLogStore> = {
  store(set, get) {
    let toastTimer: ReturnType<typeof setTimeout> | undefined
    return {
      eventLog: [],
      uiToast: null,

      pushLocalEvent(given, level = 'info', tab = get().shownTab()) {
        // It may quote what somebody else wrote.
        const text = asPartOfLine(given)
        const isHandedOn = handToMainWindow(get, 'pushLocalEvent', text, level)
        const isReadThere = tab.isShown() && get().activeChatChannelId === SERVER_CHAT_ID
        // Whoever does not read the server's chat, or is busy with a dialog in front of it, learns it in passing.
        const isCovered = document.querySelector('dialog[open], .floating-dialog') !== null
        if (isHandedOn || !isReadThere || isCovered) get().showToast(text)
        if (isHandedOn) return
        const timestamp = Date.now()
        const id = `local-${timestamp}-${Math.random().toString(36).slice(2, 7)}`
        set((state) => {
          const log = withLogLine(state, { id, timestamp, text, level })
          if (!isReadThere) return log
          // People who read the server's chat see it there too. Nobody keeps this line.
          const line = {
            id: LOCAL_LINE + id,
            channelId: SERVER_CHAT_ID,
            timestamp,
            author: 'System',
            text,
            system: true,
            level,
            connectionId: state.activeConnectionId ?? undefined,
          }
          return { ...log, chatMessages: withLine(state.chatMessages, line) }
        })
      },

      showToast(message) {
        const uiToast = message.trim()
        if (!uiToast) return
        set({ uiToast })
        clearTimeout(toastTimer)
        toastTimer = setTimeout(() => set({ uiToast: null }), TOAST_MS)
      },
    }
  },

  events: (set, get) => ({
    'connection.eventLogged': (line) => {
      // A line of another make may come without its kind.
      const kind = line.kind ?? classifyEventLogText(line.text)
      if (!kind || shouldLogEvent(kind)) set((state) => withLogLine(state, line))
      // Of these people are told when they happen.
      if (kind && !['poke', 'chat', 'disconnect'].includes(kind))
        showOsNotification(t('notifications.event'), line.text, kind, {
          open: () => get().writeInChatOf(line.connectionId ?? null, SERVER_CHAT_ID),
        })
    },
  }),
}

export function withLogLine(
  { eventLog }: Pick<EventLogStore, 'eventLog'>,
  line: EventLogEntry,
): Pick<EventLogStore, 'eventLog'> {
  return { eventLog: [line, ...eventLog].slice(0, EVENT_LOG_LINES) }
}

export function newLogLine(
  kind: string,
  text: string,
  level: EventLogEntry['level'] = 'info',
): EventLogEntry {
  const timestamp = Date.now()
  return { id: `log-${kind}-${timestamp}`, timestamp, text, level }
}

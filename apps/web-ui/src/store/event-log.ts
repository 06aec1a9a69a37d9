import { SERVER_CHAT_ID } from '@brondal/shared/chat/conversation-id.ts'
import type { EventLogEntry } from '@brondal/shared/records/tree-info.ts'
import { handToMainWindow } from './main-window.ts'
import type { ClientState, ConnectionActions, GetClientState, SetClientState } from './state.ts'

const EVENT_LOG_LINES = 200

export function withLogLine({ eventLog }: ClientState, line: EventLogEntry): Pick<ClientState, 'eventLog'> {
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

export const createEventLog = (
  set: SetClientState,
  get: GetClientState,
): Pick<ConnectionActions, 'pushLocalEvent'> => ({
  pushLocalEvent(text, level = 'info') {
    const isHandedOn = handToMainWindow(get, 'pushLocalEvent', text, level)
    // Whoever does not read the server's chat learns in passing what came of what they did.
    if (isHandedOn || get().activeChatChannelId !== SERVER_CHAT_ID) get().showToast(text)
    if (isHandedOn) return
    const timestamp = Date.now()
    const id = `local-${timestamp}-${Math.random().toString(36).slice(2, 7)}`
    set((state) => {
      const log = withLogLine(state, { id, timestamp, text, level })
      if (state.activeChatChannelId !== SERVER_CHAT_ID) return log
      // People who read the server's chat see it there too. Nobody keeps this line.
      const line = {
        id: `slog-local-${id}`,
        channelId: SERVER_CHAT_ID,
        timestamp,
        author: 'System',
        text,
        system: true,
        level,
        connectionId: state.activeConnectionId ?? undefined,
      }
      return { ...log, chatMessages: [...state.chatMessages, line] }
    })
  },
})

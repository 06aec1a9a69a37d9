/*
 * Starts the tray, takes the colour of talking from requests, and refreshes after a server edit.
 */
import type { ServerSubject } from '../session/subject.ts'
import { refreshTray, setTalkGlowColor, startTray } from './tray.ts'

export const tray = {
  requests: {
    'app.setTalkGlowColor': (request) => ({ ok: true, color: setTalkGlowColor(request?.color) }),
  },
  started: startTray,
  commands: { notifyserveredited: refreshTray },
} satisfies ServerSubject

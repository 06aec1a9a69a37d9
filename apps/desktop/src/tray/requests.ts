/*
 * Lets requests set the colour of talking, and redraws the tray after a server edit.
 */
import type { Subject } from '../requests/subject.ts'
import { refreshTray, setTalkGlowColor } from './tray.ts'

export const tray = {
  requests: {
    'app.setTalkGlowColor': (request) => ({ ok: true, color: setTalkGlowColor(request?.color) }),
  },
  commands: { notifyserveredited: refreshTray },
} satisfies Subject

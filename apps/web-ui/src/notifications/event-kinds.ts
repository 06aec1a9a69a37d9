import { readSetting } from '../settings/settings.ts'
import { type EventKind, eventSetting, type Way } from './event-settings.ts'

/** Whether the frame of the window flashes in the task bar. */
export const shouldFlashOnEvent = (kind: EventKind): boolean => isOn(kind, 'focus')
export const shouldNotifyOs = (kind: EventKind): boolean => isOn(kind, 'notify')
export const shouldLogEvent = (kind: EventKind): boolean => isOn(kind, 'log')

export function shouldLogEventText(text: string): boolean {
  const kind = classifyEventLogText(text)
  return kind === null || shouldLogEvent(kind)
}

const isOn = (kind: EventKind, way: Way): boolean =>
  kind === 'disconnect' || readSetting(eventSetting(kind, way))

/** The first that fits counts. Event lines come as texts in German or English, and only these tell their kind. */
const TEXTS: [EventKind, RegExp][] = [
  ['poke', /anstups|poke|angestupst/],
  ['chat', /private nachricht|whisper|flüster/],
  ['server-closed', /server.*(?:geschlossen|shutdown|stopped)/s],
  ['server-message', /servernachricht|server message|broadcast/],
  ['connected', /erfolgreich verbunden|connected as|verbunden als|connection established/],
  ['connecting', /versuche.*zu verbinden|connecting|verbinde/s],
  ['moved-kicked', /gekickt|kicked|gebannt|banned|verschoben|moved/],
  ['view-enter-channel', /(?=.*channel).*(?:betritt|joined|enter|kommt)/s],
  ['view-enter', /betritt|joined|enter|sichtbar|appears/],
  ['disconnect', /getrennt|disconnected|timeout|verbindung fehlgeschlagen/],
]

export function classifyEventLogText(text: string): EventKind | null {
  const lower = text.toLowerCase()
  return TEXTS.find(([, pattern]) => pattern.test(lower))?.[0] ?? null
}

import { readStoredSwitch } from '../storage/stored.ts'

type Switches = { focus: boolean; notify: boolean }

/**
 * What people can be told of. The place in this list names the stored switches of a kind, so that it must not change.
 * Beside these there is 'disconnect', of which people are always told.
 */
const KINDS = [
  ['poke', { focus: true, notify: true }],
  ['poke-sent', { focus: false, notify: false }],
  ['chat', { focus: false, notify: true }],
  ['chat-sent', { focus: false, notify: false }],
  ['view-enter', { focus: false, notify: false }],
  ['view-enter-channel', { focus: false, notify: false }],
  ['moved-kicked', { focus: false, notify: false }],
  ['server-message', { focus: false, notify: true }],
  ['server-closed', { focus: false, notify: true }],
  ['connecting', { focus: false, notify: false }],
  ['connected', { focus: false, notify: true }],
] as const satisfies [string, Switches][]

export type EventKind = (typeof KINDS)[number][0] | 'disconnect'

export const EVENT_INDEX = Object.fromEntries(KINDS.map(([kind], index) => [kind, index])) as Record<
  Exclude<EventKind, 'disconnect'>,
  number
>

/** Whether the frame of the window flashes in the task bar. */
export const shouldFlashOnEvent = (kind: EventKind): boolean => isOn(kind, 'focus')
export const shouldNotifyOs = (kind: EventKind): boolean => isOn(kind, 'notify')
export const shouldLogEvent = (kind: EventKind): boolean => isOn(kind, 'log')

export function shouldLogEventText(text: string): boolean {
  const kind = classifyEventLogText(text)
  return kind === null || shouldLogEvent(kind)
}

function isOn(kind: EventKind, way: 'focus' | 'notify' | 'log'): boolean {
  if (kind === 'disconnect') return true
  const index = EVENT_INDEX[kind]
  const byDefault = way === 'log' || KINDS[index]![1][way]
  return readStoredSwitch(`brondal.settings.notifications.${index}.${way}`, byDefault)
}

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

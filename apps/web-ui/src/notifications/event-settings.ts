import { flag, type Kind } from '../settings/kinds.ts'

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

/** People choose whether they are told of these. */
export type ToldKind = (typeof KINDS)[number][0]
export type EventKind = ToldKind | 'disconnect'

const EVENT_INDEX = Object.fromEntries(KINDS.map(([kind], index) => [kind, index])) as Record<
  ToldKind,
  number
>

export const TOLD_KINDS = Object.keys(EVENT_INDEX) as ToldKind[]

/** The window flashes, the system tells it, or it stands in the event log. */
export type Way = 'focus' | 'notify' | 'log'
type EventSetting = `brondal.settings.notifications.${Extract<keyof typeof KINDS, `${number}`>}.${Way}`

/** The setting that says whether people are told of a kind in that way. */
export const eventSetting = (kind: ToldKind, way: Way): EventSetting =>
  `brondal.settings.notifications.${EVENT_INDEX[kind]}.${way}` as EventSetting

export const EVENT_SETTINGS = Object.fromEntries(
  KINDS.flatMap(([kind, { focus, notify }]) => [
    [eventSetting(kind, 'focus'), flag(focus)],
    [eventSetting(kind, 'notify'), flag(notify)],
    [eventSetting(kind, 'log'), flag(true)],
  ]),
) as Record<EventSetting, Kind<boolean>>

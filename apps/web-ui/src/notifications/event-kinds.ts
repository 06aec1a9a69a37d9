import { useMemo, useSyncExternalStore } from 'react'
import { onSetting, readSetting } from '../settings/settings.ts'
import { type EventKind, eventSetting, TOLD_KINDS, type Way } from './event-settings.ts'

/** Whether the frame of the window flashes in the task bar. */
export const shouldFlashOnEvent = (kind: EventKind): boolean => isOn(kind, 'focus')
export const shouldNotifyOs = (kind: EventKind): boolean => isOn(kind, 'notify')
export const shouldLogEvent = (kind: EventKind): boolean => isOn(kind, 'log')

/** For views: the kinds of lines that people do not want to read. The very same list until that changes. */
export function useUnloggedKinds(): readonly string[] {
  const kinds = useSyncExternalStore(followLogSettings, () =>
    TOLD_KINDS.filter((kind) => !shouldLogEvent(kind)).join(),
  )
  return useMemo(() => kinds.split(','), [kinds])
}

function followLogSettings(redraw: () => void): () => void {
  const stops = TOLD_KINDS.map((kind) => onSetting(eventSetting(kind, 'log'), redraw))
  return () => {
    for (const stop of stops) stop()
  }
}

const isOn = (kind: EventKind, way: Way): boolean =>
  kind === 'disconnect' || readSetting(eventSetting(kind, way))

/**
 * The first that fits counts. Event lines come as texts in German or English, and only these tell their kind. Of several
 * words, each has to come after the one before it.
 */
const TEXTS: [EventKind, ...string[][]][] = [
  ['poke', ['anstups'], ['poke'], ['angestupst']],
  ['chat', ['private nachricht'], ['whisper'], ['flüster']],
  ['server-closed', ['server', 'geschlossen'], ['server', 'shutdown'], ['server', 'stopped']],
  ['server-message', ['servernachricht'], ['server message'], ['broadcast']],
  ['connected', ['erfolgreich verbunden'], ['connected as'], ['verbunden als'], ['connection established']],
  ['connecting', ['versuche', 'zu verbinden'], ['connecting'], ['verbinde']],
  ['moved-kicked', ['gekickt'], ['kicked'], ['gebannt'], ['banned'], ['verschoben'], ['moved']],
  [
    'view-enter-channel',
    ...['betritt', 'joined', 'enter', 'kommt'].flatMap((word) => [
      [word, 'channel'],
      ['channel', word],
    ]),
  ],
  ['view-enter', ['betritt'], ['joined'], ['enter'], ['sichtbar'], ['appears']],
  ['disconnect', ['getrennt'], ['disconnected'], ['timeout'], ['verbindung fehlgeschlagen']],
]

export function classifyEventLogText(text: string): EventKind | null {
  const lower = text.toLowerCase()
  const [kind = null] = TEXTS.find(([, ...wordings]) => wordings.some((words) => holds(lower, words))) ?? []
  return kind
}

/** Whether the words occur one after the other. A pattern for it would take minutes on a long text. */
function holds(text: string, words: string[]): boolean {
  let end = 0
  return words.every((word) => {
    const at = text.indexOf(word, end)
    end = at + word.length
    return at >= 0
  })
}

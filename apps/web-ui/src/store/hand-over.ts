import { brondalInvoke } from '../bridge/brondal.ts'
import { addLetters, holdLetters, holdNextLetters, takeLetters } from '../page/early-letters.ts'
import { isMainWindow } from '../page/window-route.ts'
import type { ClientStore } from './all-subjects.ts'
import type { GetClientState, Subject } from './subject.ts'

const CHANNEL = 'brondal.mainWindow'
const COMES_FORWARD: ReadonlySet<string> = new Set(['joinChannel', 'handleContextAction'])
/** They are sent when the other window loses the keyboard. */
const LETTERS_COME_WITHIN_MS = 200
const LEADS_TO_FIELD: ReadonlySet<string> = new Set([...COMES_FORWARD, 'writeInChannel'])

type Shared = Pick<
  ClientStore,
  'selectNode' | 'joinChannel' | 'writeInChannel' | 'handleContextAction' | 'pushLocalEvent'
>
type Call = { [Name in keyof Shared]: { name: Name; given: Parameters<Shared[Name]> } }[keyof Shared]
type Message = (Call & { connectionId: string | null }) | { letters: string }

/**
 * Details, chats, most dialogs and the event log are in the main window alone. Another window hands it what would
 * show nothing here, and answers true.
 */
export function handToMainWindow<Name extends keyof Shared>(
  get: GetClientState,
  name: Name,
  ...given: Parameters<Shared[Name]>
): boolean {
  if (isMainWindow()) return false
  send({ name, given, connectionId: get().activeConnectionId } as Message)
  if (COMES_FORWARD.has(name)) writeInMainWindow()
  return true
}

/** The main window is about to come forward. What people type until then belongs there. */
export function writeInMainWindow(): void {
  holdNextLetters()
  window.addEventListener('blur', handLetters, { once: true })
}

/** A window that closes takes along what people type at that moment. So the main one has the keyboard before. */
export async function turnToMainWindow(): Promise<void> {
  if (isMainWindow()) return
  // Whoever is in another program by now stays there.
  if (!document.hasFocus()) return handLetters()
  writeInMainWindow()
  const hasLeft = new Promise((resolve) => window.addEventListener('blur', resolve, { once: true }))
  brondalInvoke('app.focusMainWindow').catch(() => {})
  await Promise.race([hasLeft, new Promise((resolve) => setTimeout(resolve, LETTERS_COME_WITHIN_MS))])
}

function handLetters(): void {
  const letters = takeLetters()
  if (letters) send({ letters })
}

function send(message: Message): void {
  const channel = new BroadcastChannel(CHANNEL)
  channel.postMessage(message)
  channel.close()
}

/** Does what the other windows hand on, unless it was meant for another tab than is shown by now. */
export const handOver: Subject<object> = {
  started(_, get) {
    if (!isMainWindow()) return
    new BroadcastChannel(CHANNEL).addEventListener('message', ({ data }: MessageEvent<Message>) => {
      if ('letters' in data) return addLetters(data.letters)
      const { name, given, connectionId } = data
      if (connectionId !== get().activeConnectionId) return
      // What was typed in the other window goes before what people type here.
      if (LEADS_TO_FIELD.has(name)) setTimeout(holdLetters(), LETTERS_COME_WITHIN_MS)
      if (COMES_FORWARD.has(name)) brondalInvoke('app.showMainWindow').catch(() => {})
      const action = get()[name] as (...given: unknown[]) => unknown
      action(...given)
    })
  },
}

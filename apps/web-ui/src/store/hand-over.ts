import { brondalInvoke } from '../bridge/brondal.ts'
import {
  addLetters,
  forgetLetters,
  holdLetters,
  holdNextLetters,
  takeLetters,
} from '../keyboard/early-letters.ts'
import { isField } from '../keyboard/typing.ts'
import { isMainWindow } from '../page/window-route.ts'
import type { ClientStore } from './all-subjects.ts'
import type { GetClientState, Subject } from './subject.ts'

const CHANNEL = 'brondal.mainWindow'
const COMES_FORWARD: ReadonlySet<string> = new Set(['joinChannel', 'handleContextAction'])
/** They are sent when the other window loses the keyboard. */
const LETTERS_COME_WITHIN_MS = 200
/** Also on a busy machine. */
const WINDOW_COMES_WITHIN_MS = 500

type Shared = Pick<
  ClientStore,
  'selectNode' | 'joinChannel' | 'writeInChannel' | 'handleContextAction' | 'pushLocalEvent'
>
type Call = { [Name in keyof Shared]: { name: Name; given: Parameters<Shared[Name]> } }[keyof Shared]
type Message = (Call & { connectionId: string | null }) | { letters: string } | 'letters follow'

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

/**
 * The main window is about to come forward. What people type until then belongs there. Until it has answered, what they
 * type there would come before that.
 */
export async function writeInMainWindow(): Promise<void> {
  holdNextLetters()
  window.addEventListener('blur', handLetters, { once: true })
  const channel = new BroadcastChannel(CHANNEL)
  channel.postMessage('letters follow' satisfies Message)
  await happens(channel, 'message')
  channel.close()
}

/** A window that closes takes along what people type at that moment. So the main one has the keyboard before. */
export async function turnToMainWindow(): Promise<void> {
  if (isMainWindow()) return
  // Whoever is in another program by now stays there.
  if (!document.hasFocus()) return handLetters()
  await writeInMainWindow()
  const leaving = happens(window, 'blur')
  brondalInvoke('app.focusMainWindow').catch(() => {})
  await leaving
}

/**
 * People have asked for another window and type on. Until it has the keyboard, their letters are held, so that they mute
 * nobody, and then forgotten. When it does not come, whoever writes here goes on.
 */
export async function holdLettersForWindow(): Promise<void> {
  const release = holdLetters(document.activeElement)
  await happens(window, 'blur', WINDOW_COMES_WITHIN_MS)
  if (document.hasFocus() && isField(document.activeElement!)) release()
  else forgetLetters()
}

const happens = (target: EventTarget, event: string, withinMs = LETTERS_COME_WITHIN_MS) =>
  new Promise((resolve) => {
    target.addEventListener(event, resolve, { once: true })
    setTimeout(resolve, withinMs)
  })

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
    const channel = new BroadcastChannel(CHANNEL)
    channel.addEventListener('message', ({ data }: MessageEvent<Message>) => {
      // What was typed in the other window goes before what people type here.
      const holdUntilTheyCome = () => setTimeout(holdLetters(), LETTERS_COME_WITHIN_MS)
      if (data === 'letters follow') {
        holdUntilTheyCome()
        return channel.postMessage('letters are awaited')
      }
      if ('letters' in data) return addLetters(data.letters)
      const { name, given, connectionId } = data
      if (connectionId !== get().activeConnectionId) return
      if (name === 'writeInChannel') holdUntilTheyCome()
      if (COMES_FORWARD.has(name)) brondalInvoke('app.showMainWindow').catch(() => {})
      const action = get()[name] as (...given: unknown[]) => unknown
      action(...given)
    })
  },
}

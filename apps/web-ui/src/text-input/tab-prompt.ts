import type { RequestInput } from '@brondal/shared/messages/index.ts'
import { brondalInvoke } from '../bridge/brondal.ts'
import { askToConfirm, type Confirmation } from '../dialogs/confirm.ts'
import { t } from '../i18n/language.ts'
import type { Subject } from '../store/subject.ts'
import { requestTextInput, type TextInputRequest } from './request.ts'

let asking: AbortController | undefined

/** What is asked about a tab ends with its connection, as dialogs do, and with the change to another tab. */
export const tabPrompts: Subject<object> = {
  events: () => ({
    'connection.stateChanged': ({ state }) => {
      if (state !== 'connected') withdrawPrompt()
    },
  }),
  tabChosen() {
    withdrawPrompt()
    return {}
  },
}

/** Asks for a text that is meant for the active tab. Another tab, or the next such question, answers null. */
export function promptOnActiveTab(request: TextInputRequest): Promise<string | null> {
  withdrawPrompt()
  asking = new AbortController()
  return requestTextInput({ ...request, signal: asking.signal })
}

/** The same for "Really …?". */
export function confirmOnActiveTab(request: Confirmation): Promise<boolean> {
  withdrawPrompt()
  asking = new AbortController()
  return askToConfirm({ ...request, signal: asking.signal })
}

/** The same for a file. The system's dialog stays, and what people choose there by then counts for nothing. */
export async function chooseFileOnActiveTab(
  request: RequestInput<'app.showOpenDialog'>,
): Promise<string | undefined> {
  withdrawPrompt()
  asking = new AbortController()
  const { signal } = asking
  const [path] = [(await brondalInvoke('app.showOpenDialog', request)) ?? []].flat()
  return signal.aborted ? undefined : path
}

export function withdrawPrompt(): void {
  asking?.abort()
}

/** Where the clipboard refused, people copy by hand. Answers false when they cancelled. */
export async function showCopyFallback(label: string, text: string): Promise<boolean> {
  const copied = await requestTextInput({
    title: t('common.copy'),
    label,
    initialValue: text,
    readOnly: true,
  })
  return copied !== null
}

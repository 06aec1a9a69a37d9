import { askToConfirm, type Confirmation } from '../dialogs/confirm.ts'
import { t } from '../i18n/language.ts'
import type { Subject } from '../store/subject.ts'
import { requestTextInput, type TextInputRequest } from './request.ts'

let asking: AbortController | undefined

/** What is asked about a tab ends with the change to another. */
export const tabPrompts: Subject<object> = {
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

import { createQuestion } from '../dialogs/question.ts'

export type TextInputRequest = {
  title: string
  label: string
  initialValue?: string
  message?: string
  /** Sprite id of an icon before the title. */
  icon?: string
  type?: 'text' | 'password' | 'number'
  maxLength?: number
  /** Whether an empty or blank field may be confirmed. */
  allowEmpty?: boolean
  /** The field shows a text to be copied. */
  readOnly?: boolean
  submitLabel?: string
  /** Withdraws the request. */
  signal?: AbortSignal
}

/**
 * Asks for one line of text in a dialog of this window. Answers the text as it was typed, or null when it was
 * cancelled, withdrawn or replaced by a newer request.
 */
export const {
  ask: requestTextInput,
  settle: settleTextInput,
  pending: pendingTextInput,
  usePending: usePendingTextInput,
} = createQuestion<TextInputRequest, string | null>(null)

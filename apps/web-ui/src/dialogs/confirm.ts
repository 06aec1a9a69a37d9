import { createQuestion } from './question.ts'

export type Confirmation = {
  question: string
  /** What the confirming button does, in its own word: "Delete", not "Yes". */
  act: string
  /** For what most people had better not do: Enter alone cancels. */
  suggestsCancel?: boolean
  signal?: AbortSignal
}

/** Asks before something that cannot be taken back. */
export const {
  ask: askToConfirm,
  settle: settleConfirmation,
  pending: pendingConfirmation,
  usePending: usePendingConfirmation,
} = createQuestion<Confirmation, boolean>(false)

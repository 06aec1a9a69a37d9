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

type PendingTextInput = { id: number; request: TextInputRequest; resolve(text: string | null): void }

let lastId = 0
let pending: PendingTextInput | null = null
const listeners = new Set<() => void>()

export const pendingTextInput = () => pending

export function onPendingTextInput(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

/**
 * Asks for one line of text in a dialog of this window. Answers the text as it was typed, or null when it was
 * cancelled, withdrawn or replaced by a newer request.
 */
export function requestTextInput(request: TextInputRequest): Promise<string | null> {
  if (request.signal?.aborted) return Promise.resolve(null)
  if (pending) settleTextInput(pending.id, null)

  const id = ++lastId
  const withdraw = () => settleTextInput(id, null)
  request.signal?.addEventListener('abort', withdraw, { once: true })
  return new Promise((resolve) => {
    pending = {
      id,
      request,
      resolve(text) {
        request.signal?.removeEventListener('abort', withdraw)
        resolve(text)
      },
    }
    for (const listener of listeners) listener()
  })
}

export function settleTextInput(id: number, text: string | null): void {
  if (pending?.id !== id) return
  const { resolve } = pending
  pending = null
  for (const listener of listeners) listener()
  resolve(text)
}

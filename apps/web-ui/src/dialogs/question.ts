import { useSyncExternalStore } from 'react'

type Pending<Asked, Answer> = { id: number; asked: Asked; resolve(answer: Answer): void }

/**
 * A dialog that any code of the window can ask and wait for. One question stands at a time: a newer one, or its
 * signal, takes it back, and then `withdrawn` is the answer.
 */
export function createQuestion<Asked extends { signal?: AbortSignal }, Answer>(withdrawn: Answer) {
  let lastId = 0
  let pending: Pending<Asked, Answer> | null = null
  const listeners = new Set<() => void>()

  function settle(id: number, answer: Answer): void {
    if (pending?.id !== id) return
    const { resolve } = pending
    pending = null
    for (const listener of listeners) listener()
    resolve(answer)
  }

  function subscribe(listener: () => void): () => void {
    listeners.add(listener)
    return () => listeners.delete(listener)
  }

  return {
    settle,
    pending: () => pending,
    usePending: () => useSyncExternalStore(subscribe, () => pending),

    ask(asked: Asked): Promise<Answer> {
      const { signal } = asked
      if (signal?.aborted) return Promise.resolve(withdrawn)
      if (pending) settle(pending.id, withdrawn)

      const id = ++lastId
      const withdraw = () => settle(id, withdrawn)
      signal?.addEventListener('abort', withdraw, { once: true })
      return new Promise((resolve) => {
        pending = {
          id,
          asked,
          resolve(answer) {
            signal?.removeEventListener('abort', withdraw)
            resolve(answer)
          },
        }
        for (const listener of listeners) listener()
      })
    },
  }
}

import type { Worker } from 'node:worker_threads'
import { startThread } from './start-thread.ts'

/** For a task that would hold up everybody else. The thread is there for it alone, and also ends with `signal`. */
export async function withThread<Result>(
  script: URL,
  name: string,
  task: (thread: Worker) => Promise<Result>,
  signal?: AbortSignal,
): Promise<Result> {
  signal?.throwIfAborted()
  const { worker, end } = startThread(script, name)
  signal?.addEventListener('abort', end)
  try {
    return await task(worker)
  } catch (error) {
    signal?.throwIfAborted()
    throw error
  } finally {
    signal?.removeEventListener('abort', end)
    end()
  }
}

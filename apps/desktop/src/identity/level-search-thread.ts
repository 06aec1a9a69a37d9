import { Worker } from 'node:worker_threads'

/**
 * Searches as `findKeyOffset` does, on a thread of its own: the main one carries voice, which would stutter.
 * Nothing is found when the time is up.
 */
export async function searchKeyOffset(
  publicKeyText: string,
  level: number,
  limitMs: number,
): Promise<number | undefined> {
  const worker = new Worker(new URL('./level-search-worker.ts', import.meta.url), {
    workerData: { publicKeyText, level },
  })
  const timer = setTimeout(() => worker.terminate(), limitMs)
  try {
    return await new Promise((resolve, reject) => {
      worker.once('message', resolve)
      worker.once('error', reject)
      worker.once('exit', () => resolve(undefined))
    })
  } finally {
    clearTimeout(timer)
    await worker.terminate()
  }
}

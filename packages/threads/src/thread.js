import { enableCompileCache } from 'node:module'
import { workerData } from 'node:worker_threads'

// The beginning of every thread that start-thread.ts starts. It can be ended from here on, while the rest still loads.

const { script, orders, hasEnded } = workerData
orders.once('message', () => process.exit())
orders.unref()
process.once('exit', () => {
  Atomics.store(hasEnded, 0, 1)
  Atomics.notify(hasEnded, 0)
})

// Most of a start is loading. In TypeScript, this line would come too late: to translate it takes longest.
enableCompileCache()
await import(script)

import { enableCompileCache } from 'node:module'
import { dirname } from 'node:path'
import { setFlagsFromString } from 'node:v8'
import { workerData } from 'node:worker_threads'

// The beginning of every thread that start-thread.ts starts. It can be ended from here on, while the rest still loads.

const { script, orders, hasEnded, compiled } = workerData
orders.once('message', () => process.exit())
orders.unref()
process.once('exit', () => {
  Atomics.store(hasEnded, 0, 1)
  Atomics.notify(hasEnded, 0)
})

// Garbage collection would share its work with helpers of the whole program. On a busy computer, the thread then waits
// for them longer than the speakers have something to play.
setFlagsFromString('--no-parallel-scavenge')

// Most of a start is loading. In TypeScript, this line would come too late: to translate it takes longest. By itself, a
// thread would read from the temporary folder, where other users of the computer can put scripts of theirs.
if (compiled) enableCompileCache(dirname(compiled))
await import(script)

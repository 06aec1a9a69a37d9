import { enableCompileCache } from 'node:module'

// Somebody waits for the first connect, and most of it is loading. In TypeScript, these lines would come too late: to
// translate them takes longest.
enableCompileCache()
await import('./link-thread.ts')

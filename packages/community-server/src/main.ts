import { parseArgs } from 'node:util'
import { startCommunityServer } from './server.ts'

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '9986' },
    host: { type: 'string' },
    url: { type: 'string' },
    folder: { type: 'string' },
  },
})
const server = await startCommunityServer({ ...values, port: Number(values.port) })
console.log(`Community server on ${server.url}. Ctrl+C ends it.`)

// Whoever has used nohup wants it to outlast the terminal, and Node.js takes back what that has set.
if (!process.stdout.isTTY) process.on('SIGHUP', () => {})
for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => server.close().then(() => process.exit()))
}

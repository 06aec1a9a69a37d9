import { parseArgs } from 'node:util'
import { startVideoSite } from './server.ts'

const { values } = parseArgs({ options: { port: { type: 'string', default: '9985' } } })
const site = await startVideoSite({ port: Number(values.port) })
console.log(`Video site on ${site.url}. Ctrl+C ends it.`)

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => site.close().then(() => process.exit()))
}

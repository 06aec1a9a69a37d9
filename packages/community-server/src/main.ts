import { resolve } from 'node:path'
import { parseArgs } from 'node:util'
import { startInPlace } from '@brondal/serving/give-way.ts'
import { ownFolder } from '@brondal/serving/own-folder.ts'
import { startCommunityServer } from './server.ts'

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '9986' },
    host: { type: 'string' },
    url: { type: 'string' },
    folder: { type: 'string' },
  },
})
const port = Number(values.port)
const folder = resolve(values.folder ?? ownFolder('community server'))
const server = await startInPlace(port, () => startCommunityServer({ ...values, port, folder })).catch(
  (error) => {
    if (error.code === 'EADDRINUSE')
      console.error(`Port ${port} is taken, perhaps by another community server. --port chooses another.`)
    else if (error.code === 'EBUSY') console.error(`${error.message} --folder chooses another.`)
    else console.error(`The community server has not started: ${error.message}`)
    process.exit(1)
  },
)
console.log(`Community server on ${server.url}. It keeps everything in ${folder}. Ctrl+C ends it.`)

// Whoever has used nohup wants it to outlast the terminal, and Node.js takes back what that has set.
if (!process.stdout.isTTY) process.on('SIGHUP', () => {})
for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => server.close().then(() => process.exit()))
}

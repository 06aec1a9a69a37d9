import { parseArgs } from 'node:util'
import { communityUrl } from '@brondal/forum-trust/community-url.ts'
import { isLoopback } from '@brondal/serving/addresses.ts'
import { startVoiceServer } from './server.ts'

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '9987' },
    'file-port': { type: 'string', default: '30303' },
    host: { type: 'string', default: '127.0.0.1' },
    name: { type: 'string' },
    password: { type: 'string' },
    'max-clients': { type: 'string' },
    folder: { type: 'string' },
  },
})
const { host, name, password, folder } = values
const maxClients = values['max-clients']

const server = await startVoiceServer({
  port: Number(values.port),
  filePort: Number(values['file-port']),
  host,
  folder,
  communityUrl: communityUrl(),
  name,
  password,
  maxClients: maxClients === undefined ? undefined : Number(maxClients),
})
console.log(`Voice server on ${host}:${server.port}, files on port ${server.filePort}. Ctrl+C ends it.`)
if (!server.hasAdministrator()) {
  console.log(
    isLoopback(host)
      ? 'The first client to connect becomes its administrator.'
      : `Whoever enters this privilege key becomes its administrator: ${server.privilegeKey}`,
  )
}

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => server.close().then(() => process.exit()))
}

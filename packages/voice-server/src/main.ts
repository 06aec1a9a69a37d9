import { networkInterfaces } from 'node:os'
import { resolve } from 'node:path'
import { communityUrl } from '@brondal/forum-trust/community-url.ts'
import { isLoopback } from '@brondal/serving/addresses.ts'
import { endWhenAsked, HOW_TO_END } from '@brondal/serving/end-when-asked.ts'
import { startInPlace } from '@brondal/serving/give-way.ts'
import { ownFolder } from '@brondal/serving/own-folder.ts'
import { readOptions } from '@brondal/serving/read-options.ts'
import { DEFAULT_VOICE_PORT, joinHostPort } from '@brondal/shared/connect/host-port.ts'
import { startVoiceServer } from './server.ts'

// A server for friends. It tells whoever starts it all that they have to know.

const values = readOptions({
  port: { type: 'string', default: String(DEFAULT_VOICE_PORT) },
  'file-port': { type: 'string', default: '30303' },
  host: { type: 'string' },
  name: { type: 'string' },
  password: { type: 'string' },
  'max-clients': { type: 'string' },
  folder: { type: 'string' },
  'new-key': { type: 'boolean' },
})
const { name, password, 'new-key': newKey } = values
const devices = Object.entries(networkInterfaces()).map(([device, addresses = []]) => ({ device, addresses }))
const hasIPv6 = devices.some(({ addresses }) => addresses.some(({ family }) => family === 'IPv6'))
/** Without any, all of this computer. At "localhost", clients look for it at the older of its two addresses. */
const host = values.host?.replace(/^localhost$/i, '127.0.0.1') ?? (hasIPv6 ? '::' : '0.0.0.0')
const isEverywhere = host === '::' || host === '0.0.0.0'
const folder = resolve(values.folder ?? ownFolder('voice server'))
/** What somebody has named that only counts for a new server. */
let unchanged: string[] = []

const wanted = {
  // Pictures go over the next one.
  port: numberOf('port', 0, 65_534),
  filePort: numberOf('file-port', 0, 65_535),
  host,
  folder,
  communityUrl: communityUrl(),
  name,
  password,
  maxClients: values['max-clients'] === undefined ? undefined : numberOf('max-clients', 1, 100_000),
  newKey,
  stays(what: string[]) {
    unchanged = what
  },
}
const server = await startInPlace(wanted.port, () => startVoiceServer(wanted)).catch((error) => {
  const option = String(error.port) === values['file-port'] ? '--file-port' : '--port'
  if (error.code === 'EADDRINUSE')
    console.error(
      `Port ${error.port} is taken, perhaps by another voice server or another user's npm start. ${option} chooses another.`,
    )
  else if (error.code === 'EBUSY')
    console.error(`${error.message} End that one, or choose another with --folder.`)
  else console.error(`The voice server has not started: ${error.message}`)
  process.exit(1)
})

const { port, filePort } = server
if (unchanged.length > 0) {
  console.log(
    `Not changed: ${new Intl.ListFormat('en').format(unchanged)}. That is for a new server: ` +
      'on this one, administrators change it in the client.',
  )
}
console.log(`The voice server runs, and keeps everything in ${folder}. ${HOW_TO_END}`)
if (isLoopback(host)) console.log(`Only this computer reaches it, at ${addressOn(host)}.`)
else {
  const places = isEverywhere ? addressesOfDevices() : [addressOn(host)]
  console.log(
    places.length > 0 ? `Friends connect to ${places.join(' or ')}.` : 'This computer has no network.',
  )
  console.log(
    `Behind a router, others need its public address, and it has to let through TCP ${port} and ${filePort}, ` +
      `and UDP ${port} and ${port + 1}.`,
  )
}
if (newKey) {
  console.log(
    'Whoever connects with this key as the server password becomes its administrator, and no ban keeps them out: ' +
      server.privilegeKey,
  )
} else if (!server.hasAdministrator()) {
  console.log(
    isLoopback(host)
      ? 'The first client to connect becomes its administrator.'
      : `Whoever enters this privilege key becomes its administrator: ${server.privilegeKey}`,
  )
}

endWhenAsked(() => server.close())

/** Whoever has written anything else reads what the option takes. */
function numberOf(option: 'port' | 'file-port' | 'max-clients', least: number, most: number): number {
  const text = values[option] ?? ''
  const number = Number(text)
  if (/^\d+$/.test(text) && number >= least && number <= most) return number
  console.error(`--${option} takes a whole number from ${least} to ${most}, not "${text}".`)
  process.exit(1)
}

/** As people type it into their client. */
function addressOn(host: string): string {
  return joinHostPort({ host, port: port === DEFAULT_VOICE_PORT ? undefined : port })
}

/** One is enough for each. Some devices only lead to other systems on this computer: people know them by their names. */
function addressesOfDevices(): string[] {
  return devices.flatMap(({ device, addresses }) => {
    const outside = addresses.filter(
      ({ internal, address, family }) =>
        !internal && !/^(fe80:|169\.254\.)/.test(address) && (family === 'IPv4' || host === '::'),
    )
    const best = outside.find(({ family }) => family === 'IPv4') ?? outside[0]
    return best ? [`${addressOn(best.address)} (${device})`] : []
  })
}

/*
 * Connects several times in a row to one crowded voice server, with a new identity for each run,
 * and reports the median time. A run is over when the channel list is complete, the subscription
 * is answered and enough different people have been announced.
 */
import { NativeProtocolClient } from '../src/protocol/client.ts'
import { encodeTsPrivateKey } from '../src/protocol/identity/tomcrypt-key.ts'
import { generateTsIdentity } from '../src/protocol/identity/ts-identity.ts'
import { startFullServer } from './voice-server-thread.ts'

const CHANNELS = 1_000
const PEOPLE = 2_000
const RUNS = 5

/** How long a big server takes to be there, from `connect` to the last of its people. */
export default async function () {
  const server = await startFullServer({ channels: CHANNELS, clients: PEOPLE })
  const times: number[] = []
  for (let run = 0; run < RUNS; run++) times.push(await timeConnect(server.port))
  await server.close()
  // The third of five sorted times, so a single slow run does not move the result.
  const value = times.sort((a, b) => a - b)[Math.floor(RUNS / 2)]!
  return [{ name: 'connect to a server with 1,000 channels and 2,000 people', value, unit: 'ms' }]
}

async function timeConnect(port: number): Promise<number> {
  const identity = generateTsIdentity(8)
  // Both promises exist before the connect, so an event that comes ahead of its await is not lost.
  // Resolving them again does nothing.
  const channelsHeard = Promise.withResolvers<void>()
  const everybodyHeard = Promise.withResolvers<void>()
  const people = new Set<string>()
  const client = new NativeProtocolClient(
    identity,
    `127.0.0.1:${port}`,
    'Ada',
    {},
    encodeTsPrivateKey(identity.privateKey),
  )
  client.on('commandReceived', (command, { clid = '' }) => {
    if (command === 'channellistfinished') channelsHeard.resolve()
    if (command === 'notifycliententerview') people.add(clid)
    // The set counts an id once, however often it is announced. The run needs 2,001 different
    // ones, one more than the server was filled with.
    if (people.size > PEOPLE) everybodyHeard.resolve()
  })
  const start = performance.now()
  await client.connect()
  await client.waitConnected()
  await channelsHeard.promise
  await client.execCommand('channelsubscribeall')
  await everybodyHeard.promise
  const elapsed = performance.now() - start
  await client.destroy()
  return elapsed
}

import { setTimeout as delay } from 'node:timers/promises'
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import type { TreeNode } from '@brondal/shared/channel-tree/records.ts'
import { createSession } from '../src/session/service.ts'
import { newTestIdentity } from '../src/session/test-session.ts'
import { FOLLOWERS } from '../src/subjects.ts'
import { startFullServer } from './voice-server-thread.ts'

const CHANNELS = 2_000
const CLIENTS = 10_000

export default async function measure() {
  const server = await startFullServer({ channels: CHANNELS, clients: CLIENTS })
  const { model, service } = createSession({ connectionId: '', broadcast() {}, followers: FOLLOWERS })
  const before = usedMegabytes()
  const request = { address: `127.0.0.1:${server.port}`, nickname: 'Ada' }
  await service.connect(request, newTestIdentity('Ada'))
  while (countClients(model.tree) <= CLIENTS) await delay(200)
  const value = usedMegabytes() - before
  await service.disconnect()
  await server.close()
  return [{ name: 'memory of a session with 10,000 clients', value, unit: 'MB', aim: 'under 60' }]
}

function countClients(nodes: TreeNode[]): number {
  return nodes.reduce(
    (sum, { type, children = [] }) => sum + Number(type === 'user') + countClients(children),
    0,
  )
}

setFlagsFromString('--expose-gc')
const collectGarbage: () => void = runInNewContext('gc')

function usedMegabytes(): number {
  collectGarbage()
  const { heapUsed, external } = process.memoryUsage()
  return (heapUsed + external) / 2 ** 20
}

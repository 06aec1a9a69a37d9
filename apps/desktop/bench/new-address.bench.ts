import { execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { startVoiceServer } from '@brondal/voice-server/server.ts'
import { connectTestClient } from '@brondal/voice-server/testing/test-client.ts'

const TALKER = join(import.meta.dirname, 'new-address-talker.ts')
const HOME = '10.213.77.1'
const ADDRESSES = ['10.213.77.2/24', '10.213.77.3/24'] as const
/** Somebody talks while their computer gets another address, as in another Wi-Fi. Only Linux has room for that, and root. */
export default async function () {
  const room = `brondal-${process.pid}`
  const cable = `bd${process.pid}`
  const ip = (command: string) => execFileSync('ip', command.split(' '), { stdio: 'ignore' })
  try {
    ip(`netns add ${room}`)
  } catch {
    console.log('  left out: this takes root, and the program "ip"')
    return []
  }
  try {
    ip(`link add ${cable} type veth peer name eth0 netns ${room}`)
    ip(`addr add ${HOME}/24 dev ${cable}`)
    ip(`link set ${cable} up`)
    ip(`-n ${room} addr add ${ADDRESSES[0]} dev eth0`)
    ip(`-n ${room} link set eth0 up`)
    return await listenThroughChange(room, () => {
      ip(`-n ${room} addr del ${ADDRESSES[0]} dev eth0`)
      ip(`-n ${room} addr add ${ADDRESSES[1]} dev eth0`)
    })
  } finally {
    // With the room alone, it would stay for a while.
    ip(`link del ${cable}`)
    ip(`netns del ${room}`)
  }
}

async function listenThroughChange(room: string, change: () => void) {
  const server = await startVoiceServer({ host: '0.0.0.0' })
  const bert = await connectTestClient(server.port, 'Bert')
  const heardAt: number[] = []
  bert.connection.callback_voice_data = () => heardAt.push(performance.now())
  const ada = spawn('ip', ['netns', 'exec', room, process.execPath, TALKER, `${HOME}:${server.port}`], {
    stdio: 'ignore',
  })
  while (heardAt.length < 50) await delay(100)

  change()
  const changedAt = performance.now()
  await delay(10_000)
  ada.kill()
  await once(ada, 'exit')
  await server.close()
  const holeBefore = (index: number) => heardAt[index]! - heardAt[index - 1]!
  const later = [...heardAt.keys()].filter((index) => heardAt[index]! > changedAt)
  const isBack = later.reduce((longest, index) => (holeBefore(index) > holeBefore(longest) ? index : longest))
  const value = heardAt[isBack]! - changedAt
  return [{ name: 'from a new address to being heard again', value, unit: 'ms', aim: 'under 2000' }]
}

import { fork } from 'node:child_process'
import { once } from 'node:events'
import { fileURLToPath } from 'node:url'
import { tone } from '@brondal/voice-engine/testing/sounds.ts'
import { createFarSpeaker } from '@brondal/voice-engine/testing/speech.ts'
import { startVoiceServer } from '@brondal/voice-server/server.ts'
import {
  connectTestClient,
  databaseIdOf,
  newIdentity,
  type TestClient,
} from '@brondal/voice-server/testing/test-client.ts'
import { ServerGroup } from '@brondal/voice-server/world/default-groups.ts'

const FRAME_MS = 20
const FRAMES = 50

/** What each of them hums: in 10 ms, all these tones can be told apart. */
export const hertzOf = (talker: number) => 200 + 100 * talker

/** A voice server with people who may all talk at once, in a process of its own. */
export async function startTalkers(people: number) {
  const child = fork(fileURLToPath(import.meta.url), [`${people}`], { execArgv: [] })
  const [place] = (await once(child, 'message')) as [{ port: number; clientIds: number[] }]
  return {
    ...place,
    /** So many of them talk from now on, without a pause. */
    talk: (count: number) => void child.send(count),
    close: () => void child.kill(),
  }
}

if (process.send && import.meta.main) {
  const server = await startVoiceServer()
  const talkers: ReturnType<typeof createTalker>[] = []
  const clients: TestClient[] = []
  for (let number = 0; number < Number(process.argv[2]); number += 1) {
    const client = await connectTestClient(server.port, `Talker ${number}`, { identity: newIdentity() })
    // All of them come from one address, which gets no more than half the places.
    if (number === 0) await client.ask('serveredit', { virtualserver_maxclients: 512 })
    // A channel hears only a few strangers from one address at once.
    const membership = { sgid: ServerGroup.member, cldbid: await databaseIdOf(client) }
    if (number > 0) await clients[0]!.ask('servergroupaddclient', membership)
    // Else the server would send each of them what all the others say.
    await client.ask('clientupdate', { client_output_muted: 1 })
    clients.push(client)
    talkers.push(createTalker(client, hertzOf(number)))
  }
  let count = 0
  process.on('message', (to: number) => {
    count = to
  })
  setInterval(() => {
    for (const [number, talk] of talkers.entries()) talk(number < count)
  }, FRAME_MS / 4)
  process.on('disconnect', () => process.exit())
  process.send({ port: server.port, clientIds: clients.map(({ id }) => id) })
}

/** Says what is due. */
function createTalker({ id, connection }: TestClient, hertz: number): (isTalking: boolean) => void {
  const speaker = createFarSpeaker(id, tone(hertz, 0.03), 4)
  // At first the codec still tries what suits the tone.
  for (let count = 0; count < 3 * FRAMES; count += 1) speaker.say(count)
  const second = Array.from({ length: FRAMES }, (_, count) => speaker.say(count).data)
  let saidUntil = performance.now()
  let frames = 0
  return (isTalking) => {
    for (; saidUntil < performance.now(); saidUntil += FRAME_MS) {
      if (isTalking) connection.send_voice_data(second[frames++ % FRAMES]!, 4, false)
    }
  }
}

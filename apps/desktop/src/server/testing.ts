import { startVoiceServer } from '@brondal/voice-server/server.ts'
import type { NotifyRow } from '../protocol/rows.ts'
import { hearNews } from '../session/staying/hear-news.ts'
import { openTestSession, type TestSession } from '../session/test-session.ts'
import { createTestClient, type TestAnswer } from '../session/testing.ts'
import { FOLLOWERS } from '../subjects.ts'

export type TestServer = Awaited<ReturnType<typeof openTestServer>>

/** A real server, and people on it as the application has them. Whoever comes first may do everything. */
export async function openTestServer() {
  const server = await startVoiceServer({ name: 'Home' })
  const people: TestSession[] = []
  return {
    ...server,
    async enter(nickname: string) {
      const person = openTestSession(nickname, FOLLOWERS)
      people.push(person)
      await person.connect(server.port)
      return person
    },
    async close() {
      await Promise.all(people.map(({ service }) => service.disconnect()))
      await server.close()
    },
  }
}

/** A connected session with everybody who follows it. `answer` is its server, and the own client has the id 1. */
export function openServerOperations(answer?: TestAnswer) {
  const opened = openTestSession('Ada', FOLLOWERS)
  const { model, service } = opened.session
  const sounds: string[] = []
  Object.assign(service, { emitSound: (key: string) => sounds.push(key) })
  const client = createTestClient({ id: 1, answer })
  Object.assign(model, { client, state: 'connected' })
  function hear(command: string, ...rows: NotifyRow[]): void {
    for (const row of rows) hearNews(opened.session, command, row)
  }

  return {
    ...opened,
    model,
    sounds,
    lines: client.lines,
    /** A command of the server. */
    hear,
    addChannels(...rows: NotifyRow[]) {
      hear('channellist', ...rows)
      hear('channellistfinished', {})
    },
    addClients: (...rows: NotifyRow[]) => hear('notifycliententerview', ...rows),
  }
}

/** What the server says when it refuses a command. */
export const refusal = (id: number, message: string) => Object.assign(new Error(message), { id })

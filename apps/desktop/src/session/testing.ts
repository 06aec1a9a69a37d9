import type { EventChannel, EventSource } from '@brondal/shared/messages/index.ts'
import { escapeCommandValue } from '@brondal/voice-link/command-text.ts'
import type { NativeProtocolClient } from '../protocol/client.ts'
import { type CommandOptions, type CommandValues, commandRows } from '../protocol/command.ts'
import type { NotifyRow } from '../protocol/rows.ts'
import type { SessionFollower } from './followers.ts'
import { createSession } from './service.ts'
import { hearNews } from './staying/hear-news.ts'

/** A session whose server is the test: it hears what the test says, and notes what the pages would hear. */
export function createTestSession(followers: readonly SessionFollower[] = []) {
  const broadcasts: { event: EventChannel; payload: unknown }[] = []
  const session = createSession({
    connectionId: 'test',
    broadcast: (event, payload) => broadcasts.push({ event, payload }),
    followers,
  })
  return Object.assign(session, {
    /** What went to the pages, in order. */
    broadcasts,
    /** What went to the pages in one kind of event. */
    sent: <Channel extends EventChannel>(event: Channel) =>
      broadcasts.filter((sent) => sent.event === event).map(({ payload }) => payload as EventSource<Channel>),
    /** A command of the server. */
    hear(command: string, ...rows: NotifyRow[]) {
      for (const row of rows.length > 0 ? rows : [{}]) hearNews(session, command, row)
    },
  })
}

export type TestSession = ReturnType<typeof createTestSession>

/** What the server says to a command line: the rows of the answer, or the error that it fails with. */
export type TestAnswer = (line: string) => NotifyRow[] | Error | Promise<NotifyRow[]>

export type TestClient = NativeProtocolClient & { lines: string[] }

/** A protocol client without a server. It notes every command line in `lines`, and `answer` replies to it. */
export function createTestClient(
  own: { id?: number; channelId?: bigint; answer?: TestAnswer } = {},
): TestClient {
  const lines: string[] = []
  const execCommandWithResponse: NativeProtocolClient['execCommandWithResponse'] = async (...command) => {
    const line = lineOf(...command)
    lines.push(line)
    const answer = (await own.answer?.(line)) ?? []
    if (answer instanceof Error) throw answer
    return answer
  }
  const client = {
    lines,
    clientID: () => own.id ?? 1,
    channelID: () => own.channelId ?? 0n,
    linesReceived: () => 0,
    execCommandWithResponse,
    execCommand: async (...command) => void (await execCommandWithResponse(...command)),
    sendCommandNoWait: async (...command) => void lines.push(lineOf(...command)),
    async disconnect() {},
  } satisfies Partial<TestClient>
  return client as Partial<TestClient> as TestClient
}

/** A command as people who know the protocol write it. */
function lineOf(
  name: string,
  values: CommandValues | CommandValues[] = {},
  { switches = [] }: CommandOptions = {},
): string {
  const rows = commandRows(values).map((row) =>
    Object.entries(row)
      .map(([key, value]) => `${key}=${escapeCommandValue(String(value))}`)
      .join(' '),
  )
  return [name, rows.join('|'), ...switches.map((word) => `-${word}`)].filter(Boolean).join(' ')
}

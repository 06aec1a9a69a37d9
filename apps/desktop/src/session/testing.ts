import type { EventChannel, EventSource } from '@brondal/shared/messages/index.ts'
import type { NativeProtocolClient } from '../protocol/client.ts'
import { type CommandOptions, type CommandValues, commandRows } from '../protocol/command.ts'
import { escapeCommandValue } from '../protocol/command-text.ts'
import type { NotifyRow } from '../protocol/rows.ts'
import type { SessionCore } from './core.ts'
import { createFollowers, type SessionFollower } from './followers.ts'
import { createSessionModel } from './model.ts'
import type { TeamSpeakConnectionService } from './operations.ts'

export type TestCore = SessionCore & {
  /** What went to the pages, in order. */
  broadcasts: { event: EventChannel; payload: unknown }[]
  /** What went to the pages in one kind of event. */
  sent<Channel extends EventChannel>(event: Channel): EventSource<Channel>[]
}

/**
 * A core for the tests of one part. Its service holds only the operations that the test gives: a call of any other one
 * fails. A part that calls its own operations is put in as well: `Object.assign(core.service, createPart(core))`.
 */
export function createTestCore(
  overrides: Partial<TeamSpeakConnectionService> = {},
  followers: readonly SessionFollower[] = [],
): TestCore {
  const broadcasts: TestCore['broadcasts'] = []
  const core: TestCore = {
    connectionId: 'test',
    model: createSessionModel(),
    followers: createFollowers(() => core, followers),
    service: { ...overrides } as TeamSpeakConnectionService,
    broadcast: (event, payload) => broadcasts.push({ event, payload }),
    broadcasts,
    sent: <Channel extends EventChannel>(event: Channel) =>
      broadcasts.filter((sent) => sent.event === event).map(({ payload }) => payload as EventSource<Channel>),
  }
  return core
}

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

import type { EventLogEntry } from '@brondal/shared/event-log/records.ts'
import type { NotifyRow } from '../protocol/rows.ts'
import type { Session } from './session.ts'

/** What a session tells those who follow it, always after its own model has changed. */
type SessionNews = {
  /** People see the server from now on. Told once more when everybody on it is known. */
  connected: []
  lineLogged: [line: EventLogEntry]
  /** Something about a channel, or about who is in it. */
  channelChanged: [channelId: bigint]
  clientChanged: [clientId: number]
  /** Out of view, for whatever reason. Servers give the id to somebody else. */
  clientLeft: [clientId: number]
  /** At most ten times a second for each. A whisper may come from somebody out of view. */
  voiceHeard: [clientId: number]
}

type NewsFollower = {
  [News in keyof SessionNews]?: (session: Session, ...told: SessionNews[News]) => void
}

/** A subject that follows every session. Several may hear the same. */
export type SessionFollower = NewsFollower & {
  /** By the names of the server's commands. One that ends in "*" stands for all that begin like it. */
  commands?: { [command: string]: (session: Session, row: NotifyRow) => void }
}

export type Followers = {
  tell<News extends keyof SessionNews>(news: News, ...told: SessionNews[News]): void
  tellOfCommand(command: string, row: NotifyRow): void
}

export function createFollowers(session: () => Session, all: readonly SessionFollower[]): Followers {
  // The server chooses the names: none may lead to anything but a follower.
  const byCommand = Map.groupBy(
    all.flatMap(({ commands = {} }) => Object.entries(commands)),
    ([command]) => command,
  )
  const families = [...byCommand.values()].flat().filter(([command]) => command.endsWith('*'))
  return {
    tell: (news, ...told) => tellEach<NewsFollower>(all, (follower) => follower[news]?.(session(), ...told)),
    tellOfCommand(command, row) {
      tellEach(byCommand.get(command), ([, hear]) => hear(session(), row))
      tellEach(families, ([name, hear]) => command.startsWith(name.slice(0, -1)) && hear(session(), row))
    },
  }
}

/** Tells one after the other. One that fails takes nothing from the rest. */
function tellEach<Follower>(followers: readonly Follower[] = [], tell: (follower: Follower) => void): void {
  for (const follower of followers) {
    try {
      tell(follower)
    } catch (error) {
      console.error('[session] a follower failed:', error)
    }
  }
}

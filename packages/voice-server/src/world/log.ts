import { addInTime } from './in-time.ts'
import type { Client, World } from './world.ts'

/** Each has a switch of its own in the server's settings. */
type LogKind = 'client' | 'channel' | 'server' | 'query' | 'permissions' | 'filetransfer'

const MOST_EVENTS = 1000
const MOST_CHARACTERS = 200

/** Notes what somebody has done, or the server itself. Secrets don't belong here: many may read it. */
export function logEvent(
  { world, client }: { world: World; client: Client | null },
  kind: LogKind,
  action: string,
  details: Record<string, string | number> = {},
): void {
  if (world.properties[`virtualserver_log_${kind}`] === '0') return
  const event = {
    action,
    invokerName: oneLine(client?.properties.client_nickname ?? ''),
    invokerId: client?.person.databaseId ?? 0,
    details: Object.fromEntries(Object.entries(details).map(([key, value]) => [key, oneLine(String(value))])),
  }
  world.log = addInTime(world.log, event).slice(-MOST_EVENTS)
}

/** Nobody writes lines of their own into it. */
function oneLine(text: string): string {
  return text.slice(0, MOST_CHARACTERS).replace(/\s+/g, ' ')
}

import { z } from 'zod'

export const EventLogLevelSchema = z.enum(['info', 'warn', 'error', 'system'])
export type EventLogLevel = z.infer<typeof EventLogLevelSchema>

/** What a line of the event log is about. People choose for each kind whether they want to be told. */
export const EventKindSchema = z.enum([
  'poke',
  'poke-sent',
  'chat',
  'chat-sent',
  'view-enter',
  'view-enter-channel',
  'moved-kicked',
  'server-message',
  'server-closed',
  'connecting',
  'connected',
  'disconnect',
])
export type EventKind = z.infer<typeof EventKindSchema>

export const EventLogEntrySchema = z.object({
  id: z.string(),
  /** Milliseconds since 1970. */
  timestamp: z.number(),
  text: z.string(),
  level: EventLogLevelSchema,
  kind: EventKindSchema.optional(),
  /** Absent on lines about the program itself. */
  connectionId: z.string().optional(),
})
export type EventLogEntry = z.infer<typeof EventLogEntrySchema>

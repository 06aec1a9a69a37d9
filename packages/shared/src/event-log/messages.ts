import { tabEvent } from '../messages/operation.ts'
import { EventLogEntrySchema } from './records.ts'

export const eventLog = {
  'connection.eventLogged': tabEvent(EventLogEntrySchema),
}

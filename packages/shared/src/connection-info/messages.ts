import { tabRequest } from '../messages/operation.ts'
import { nothing } from '../messages/payloads.ts'
import {
  ClientConnectionInfoSchema,
  GetClientConnectionInfoRequestSchema,
  ServerConnectionInfoSchema,
} from './records.ts'

export const connectionInfo = {
  'connection.getServerConnectionInfo': tabRequest(nothing, ServerConnectionInfoSchema),
  'connection.getClientConnectionInfo': tabRequest(
    GetClientConnectionInfoRequestSchema,
    ClientConnectionInfoSchema.nullable(),
    { withoutTab: null },
  ),
}

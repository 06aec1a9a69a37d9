/*
 * Reads the server log page by page, each answer giving the next `beginPosition`.
 */
import { tabRequest } from '../messages/operation.ts'
import { ServerLogPageSchema, ServerLogQuerySchema } from './records.ts'

export const serverLog = {
  'connection.viewServerLog': tabRequest(ServerLogQuerySchema, ServerLogPageSchema),
}

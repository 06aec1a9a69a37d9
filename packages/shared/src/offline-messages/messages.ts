/*
 * Pairs the calls for offline messages with their payloads. The list gives summaries without the
 * message text, which comes from a second request by id. Sending and deleting answer with nothing.
 */
import { z } from 'zod'
import { tabRequest } from '../messages/operation.ts'
import { nothing } from '../messages/payloads.ts'
import {
  DeleteOfflineMessageSchema,
  GetOfflineMessageSchema,
  OfflineMessageSchema,
  OfflineMessageSummarySchema,
  SendOfflineMessageSchema,
} from './records.ts'

export const offlineMessages = {
  'connection.listOfflineMessages': tabRequest(nothing, z.array(OfflineMessageSummarySchema)),
  'connection.getOfflineMessage': tabRequest(GetOfflineMessageSchema, OfflineMessageSchema),
  'connection.sendOfflineMessage': tabRequest(SendOfflineMessageSchema, nothing),
  'connection.deleteOfflineMessage': tabRequest(DeleteOfflineMessageSchema, nothing),
}

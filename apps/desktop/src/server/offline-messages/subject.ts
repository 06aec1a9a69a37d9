/*
 * Connects the offline message requests of the app with their functions, taking the session from
 * the request's context.
 */
import type { ServerSubject } from '../../session/subject.ts'
import {
  deleteOfflineMessage,
  getOfflineMessage,
  listOfflineMessages,
  sendOfflineMessage,
} from './offline-messages.ts'

/**
 * `satisfies` checks the table against `ServerSubject` and still keeps the exact type of each
 * handler.
 */
export const offlineMessages = {
  requests: {
    'connection.listOfflineMessages': (_, { session }) => listOfflineMessages(session),
    'connection.getOfflineMessage': ({ id }, { session }) => getOfflineMessage(session, id),
    'connection.sendOfflineMessage': (message, { session }) => sendOfflineMessage(session, message),
    'connection.deleteOfflineMessage': ({ id }, { session }) => deleteOfflineMessage(session, id),
  },
} satisfies ServerSubject
